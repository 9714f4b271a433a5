import { randomBytes } from "node:crypto";
import http from "node:http";
import { afterAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { startSandbox } from "../test/sandbox.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const files = `${new URL(sandbox.settings.BACKEND_URL).origin}/files`;

describe("files", () => {
  const video = randomBytes(5000);

  test("keeps an upload, whole or in parts, and serves any range of it", async () => {
    await fetch(`${files}/take.mp4`, { method: "PUT", body: video });
    const whole = await fetch(`${files}/take.mp4`);
    expect(whole.headers.get("content-type")).toBe("video/mp4");
    expect(whole.headers.get("content-length")).toBe("5000");
    expect(Buffer.from(await whole.arrayBuffer())).toEqual(video);

    await fetch(`${files}/long.mp4/2`, { method: "PUT", body: video.subarray(3000) });
    await fetch(`${files}/long.mp4/1`, { method: "PUT", body: video.subarray(0, 3000) });
    await fetch(`${files}/long.mp4/complete`, { method: "POST", body: "{}" });
    const part = await fetch(`${files}/long.mp4`, { headers: { range: "bytes=2990-3009" } });
    expect([part.status, part.headers.get("content-range")]).toEqual([206, "bytes 2990-3009/5000"]);
    expect(Buffer.from(await part.arrayBuffer())).toEqual(video.subarray(2990, 3010));

    expect((await fetch(`${files}/${encodeURIComponent("../accounts.json")}`)).status).toBe(400);
  });

  test("a download can be truncated, cut, redirected or missing", async () => {
    await fetch(`${files}/take.mp4`, { method: "PUT", body: video });
    for (const kind of ["truncated", "cut"] as const) {
      await sandbox.switch({ kind, endpoint: "files" });
      expect(await download(`${files}/take.mp4`)).toEqual({ announced: 5000, got: 2500, complete: false });
    }

    await sandbox.switch({ kind: "redirect", endpoint: "files/take.mp4", count: 6 });
    const statuses: number[] = [];
    let address: string | null = `${files}/take.mp4`;
    while (address) {
      const response: Response = await fetch(address, { redirect: "manual" });
      statuses.push(response.status);
      address = response.headers.get("location");
    }
    expect(statuses).toEqual([302, 302, 302, 302, 302, 302, 200]);

    await sandbox.switch({ kind: "redirect", status: 307 });
    expect((await fetch(`${files}/take.mp4`, { redirect: "manual" })).status).toBe(307);
    await sandbox.switch({ kind: "fail", endpoint: "files", status: 404, times: 2 });
    expect((await fetch(`${files}/take.mp4`)).status).toBe(404);
    expect((await fetch(`${files}/take.mp4`)).status).toBe(404);
    expect((await fetch(`${files}/take.mp4`)).status).toBe(200);
  });
});

test("what was sent, the mail and the replies are for those who were told where", async () => {
  const { origin } = new URL(sandbox.settings.BACKEND_URL);
  for (const place of ["requests", "site/", "switches", "replies"]) {
    expect((await fetch(`${origin}/${place}`)).status, place).toBe(404);
  }
  expect((await fetch(`${sandbox.settings.SITE_URL}/`)).status).toBe(200);
  // A web page whose name leads to this machine.
  const answer = await new Promise<http.IncomingMessage>((resolve) =>
    http.get(`${sandbox.settings.SITE_URL}/`, { headers: { host: "rebound.example" } }, resolve),
  );
  expect(answer.resume().statusCode).toBe(403);
});

test("the studio's window may ask from its own origin, with any header", async () => {
  const asked = {
    "access-control-request-method": "POST",
    "access-control-request-headers": "apikey,x-client-info",
  };
  const preflight = await fetch(sandbox.settings.BACKEND_URL, { method: "OPTIONS", headers: asked });
  expect(preflight.headers.get("access-control-allow-headers")).toBe("apikey,x-client-info");
  expect(preflight.headers.get("access-control-allow-origin")).toBe("*");
});

test("ends when its standard input closes, and comes back where its clients know it", async () => {
  const first = await startSandbox();
  await first.stop();
  await expect(fetch(first.settings.SITE_URL)).rejects.toThrow();
  vi.stubEnv("SANDBOX_SETTINGS", JSON.stringify(first.settings));
  onTestFinished(() => void vi.unstubAllEnvs());
  const second = await startSandbox();
  expect(second.settings).toEqual(first.settings);
  expect((await fetch(first.settings.SITE_URL)).ok).toBe(true);
  await second.stop();
});

/** What a plain HTTP client sees of a download that may break off. */
function download(url: string) {
  return new Promise((resolve, reject) => {
    http
      .get(url, (response) => {
        let got = 0;
        response.on("data", (piece: Buffer) => {
          got += piece.length;
        });
        response.on("error", () => {});
        response.on("close", () =>
          resolve({
            announced: Number(response.headers["content-length"]),
            got,
            complete: response.complete,
          }),
        );
      })
      .on("error", reject);
  });
}
