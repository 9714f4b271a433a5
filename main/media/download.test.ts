import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { downloadVerified, downloadWithRetry } from "./download.ts";

let studio: TestStudio;
beforeEach(() => {
  studio = createTestStudio();
});

/** `/<status>/<announced bytes>/<sent bytes>`, and `/redirect/<times>/…` in front of it. */
const server = http.createServer((request, response) => {
  const parts = request.url!.split(/[/?]/).slice(1);
  if (parts[0] === "silence") return;
  if (parts[0] === "redirect" && parts[1] !== "0") {
    const location = ["", "redirect", Number(parts[1]) - 1, ...parts.slice(2)].join("/");
    return void response.writeHead(302, { location }).end("moved");
  }
  const [status, announced, sent] = (parts[0] === "redirect" ? parts.slice(2) : parts).map(Number);
  if (parts[0] === "page") {
    return void response.writeHead(200, { "content-type": "text/html" }).end("x".repeat(5000));
  }
  response.writeHead(status!, announced ? { "content-length": announced } : {});
  response.write(Buffer.alloc(sent!), () => (announced === sent ? response.end() : response.destroy()));
});
let address: string;
beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test.each([
  ["/200/2000/2000", null],
  ["/redirect/5/200/2000/2000", null],
  ["/redirect/6/200/2000/2000", "Too many redirects"],
  ["/307/0/0", "Download failed: HTTP 307"],
  ["/200/1023/1023", "Download produced an empty/truncated file (1023 bytes) from <address>/200/1023/1023"],
  ["/200/5000/2000?key=secret", "Download truncated: got 2000 of 5000 bytes from <address>/200/5000/2000"],
  ["/200/0/2000", "Download failed: aborted"],
  ["/silence", "Download failed: nothing arrived for 0.2 seconds"],
  ["/page", "Download failed: a web page came in place of the file"],
])("a download of %s ends with %s and leaves only what is whole", async (url, message) => {
  const file = path.join(studio.folders.home, "take.mp4");
  const download = downloadVerified(address + url, file, { longestSilence: 200 });
  if (message)
    await expect(download).rejects.toHaveProperty("message", message.replace("<address>", address));
  else await download;
  expect(fs.readdirSync(studio.folders.home)).toEqual(message ? [] : ["take.mp4"]);
});

test("a download that is refused is tried three times, any other for ten minutes", async () => {
  const sleep = vi.spyOn(studio.clock, "sleep");
  const file = path.join(studio.folders.home, "take.mp4");
  const pausesFor = async (url: string) => {
    sleep.mockClear();
    const download = downloadWithRetry(studio.clock, address + url, file, { tag: "kling" });
    await expect(download).rejects.toThrow(/^Download/);
    return sleep.mock.calls.flat();
  };
  expect(await pausesFor("/404/0/0")).toEqual([2000, 4000]);
  for (const url of ["/408/0/0", "/429/0/0", "/502/0/0", "/200/5000/2000", "/200/0/2000", "/page"]) {
    const waited = (await pausesFor(url)).reduce((sum, pause) => sum + pause, 0);
    expect([url, Math.round(waited / 60_000)]).toEqual([url, 10]);
  }
});

test("a disk that takes nothing is not blamed on the network", async () => {
  const sleep = vi.spyOn(studio.clock, "sleep");
  const save = (file: string) =>
    downloadWithRetry(studio.clock, `${address}/200/2000/2000`, file, { tag: "kling" });
  await expect(save(path.join(studio.folders.home, "gone/take.mp4"))).rejects.toThrow(
    /^Nothing can be written to .*gone \(ENOENT\)\.$/,
  );
  vi.spyOn(fs, "renameSync").mockImplementationOnce(() => {
    throw Object.assign(new Error("ENOSPC: no space left on device"), { code: "ENOSPC" });
  });
  await expect(save(path.join(studio.folders.home, "take.mp4"))).rejects.toThrow(/^The disk is full\.$/);
  expect(sleep).not.toHaveBeenCalled();
});

test("a download waits for the network, and uses up no try", async () => {
  const later = http.createServer((_, response) => response.end(Buffer.alloc(2000)));
  const listen = (port = 0) =>
    new Promise<void>((resolve) => later.listen(port, "127.0.0.1", resolve)).then(
      () => (later.address() as AddressInfo).port,
    );
  const port = await listen();
  await new Promise((resolve) => later.close(resolve));
  const sleep = vi.spyOn(studio.clock, "sleep").mockImplementation(async () => {
    if (sleep.mock.calls.length === 5) await listen(port);
  });
  const file = path.join(studio.folders.home, "take.mp4");
  await downloadWithRetry(studio.clock, `http://127.0.0.1:${port}/`, file, { tag: "kling" });
  expect(fs.statSync(file).size).toBe(2000);
  later.close();
});
