import { once } from "node:events";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startSandbox } from "./sandbox.ts";
import { startStudio, type TestStudio } from "./studio.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const voices = http.createServer((_, response) => response.end('{ "voices": [] }'));
await once(voices.listen(0, "127.0.0.1"), "listening");
afterAll(() => void voices.close());
const nobody = "http://127.0.0.1:2";

let studio: TestStudio;
beforeAll(async () => {
  studio = await startStudio({
    env: {
      ...sandbox.settings,
      ELEVENLABS_BASE_URL: `http://services.test:${(voices.address() as AddressInfo).port}`,
      GOOGLE_GEMINI_BASE_URL: nobody,
      NODE_OPTIONS: `--import=${path.join(import.meta.dirname, "slow-line.ts")}`,
    },
  });
});
afterAll(() => studio?.stop());

test("a service is reached over a slow line, though it also has an address that leads nowhere", async () => {
  expect(await studio.bridge("voiceTestConnection")).toMatchObject({ ok: true });
});

test("whoever waits for a service that can't be reached is told at once", async () => {
  await studio.signIn();
  void studio.bridge("actorGenerateRandom").catch(() => {});
  await studio.page.waitForSelector("::-p-text(Check your internet connection: the studio keeps trying.)");
});
