import { once } from "node:events";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { startStudio } from "./studio.ts";

test("a service is reached over a slow line, though it also has an address that leads nowhere", async () => {
  const service = http.createServer((_, response) => response.end('{ "voices": [] }'));
  await once(service.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void service.close());
  const address = `http://services.test:${(service.address() as AddressInfo).port}`;
  const studio = await startStudio({
    env: {
      ...{ BACKEND_URL: address, SITE_URL: address, ELEVENLABS_BASE_URL: address, ELEVENLABS_API_KEY: "key" },
      NODE_OPTIONS: `--import=${path.join(import.meta.dirname, "slow-line.ts")}`,
    },
  });
  onTestFinished(() => studio.stop());
  expect(await studio.bridge("voiceTestConnection")).toMatchObject({ ok: true });
});
