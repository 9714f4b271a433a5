import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { CDPSession } from "puppeteer-core";
import WebSocket from "ws";
import type { Benchmark } from "../bench.ts";
import { featureFilm } from "../feature-film.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio, type TestStudio } from "../studio.ts";

const megabytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`;

/** What is in use once all that nobody needs is gone, in the window and in the main process. It should hardly grow:
 *  what is used often is compiled once more, which takes a megabyte. */
export const memory: Benchmark = {
  name: "Memory after 10 rounds through all rooms, after 200, after 10 films and after 50",
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    const films = Array.from({ length: 10 }, (_, n) =>
      placeFilm(home, `Film ${n}`, featureFilm({ scenes: 40, takes: 200 })),
    );
    const studio = await startStudio({ home, env: { NODE_OPTIONS: "--inspect=127.0.0.1:0" } });
    const inUse = await openScales(studio);
    await studio.signIn();

    const weights: number[][] = [];
    for (const rounds of [10, 190]) {
      for (let round = 0; round < rounds; round++) await studio.page.evaluate(visitRooms);
      weights.push(await inUse());
    }
    for (const times of [10, 40]) {
      for (let n = 0; n < times; n++) await openFilm(studio, films[n % films.length]!);
      weights.push(await inUse());
    }
    await studio.kill();
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    return ["window", "main process"]
      .map((where, at) => `${where} ${weights.map((both) => megabytes(both[at]!)).join(", ")}`)
      .join("; ");
  },
};

/** Runs in the page. */
async function visitRooms(): Promise<void> {
  for (const tab of document.querySelectorAll<HTMLElement>("header [role=tab]")) {
    tab.click();
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  }
}

async function openFilm({ page }: TestStudio, film: string): Promise<void> {
  await page.keyboard.down("Control");
  await page.keyboard.press("o");
  await page.keyboard.up("Control");
  // Whatever is asked for by a locator the debugger keeps.
  await page.waitForFunction(() => {
    const field = document.querySelector<HTMLInputElement>("[aria-label=Path]");
    field?.select();
    return field !== null;
  });
  await page.keyboard.type(film);
  await page.keyboard.press("Enter");
  const isOpen = (name: string) =>
    document.querySelector("header b")?.textContent === name && !document.querySelector("[role=status]");
  await page.waitForFunction(isOpen, {}, path.basename(film, ".qvtr"));
}

/** Both are asked through their debuggers, which also collect the garbage. */
async function openScales({ page, log }: TestStudio): Promise<() => Promise<[number, number]>> {
  const window = await page.createCDPSession();
  const isQuiet = await countLoading(window);
  const socket = new WebSocket(/Debugger listening on (ws:\S+)/.exec(log())![1]!);
  await new Promise((resolve) => socket.once("open", resolve));
  let lastId = 0;
  const askMain = (method: string) =>
    new Promise<{ usedSize: number }>((resolve) => {
      const id = ++lastId;
      socket.on("message", function hear(data) {
        const answer = JSON.parse(String(data));
        if (answer.id !== id) return;
        socket.off("message", hear);
        resolve(answer.result);
      });
      socket.send(JSON.stringify({ id, method }));
    });
  return async () => {
    await isQuiet();
    // The browser keeps the console's last thousand messages, and some things go only with the second collection.
    await window.send("Runtime.discardConsoleEntries");
    for (let n = 0; n < 3; n++) {
      await window.send("HeapProfiler.collectGarbage");
      await askMain("HeapProfiler.collectGarbage");
    }
    const { usedSize } = await window.send("Runtime.getHeapUsage");
    return [usedSize, (await askMain("Runtime.getHeapUsage")).usedSize];
  };
}

/** A picture that is still loading holds the whole room that was left meanwhile. */
async function countLoading(window: CDPSession): Promise<() => Promise<void>> {
  const loading = new Set<string>();
  window.on("Network.requestWillBeSent", ({ requestId }) => loading.add(requestId));
  for (const end of ["Network.loadingFinished", "Network.loadingFailed"] as const) {
    window.on(end, ({ requestId }) => loading.delete(requestId));
  }
  await window.send("Network.enable", { maxTotalBufferSize: 0, maxResourceBufferSize: 0 });
  return async () => {
    for (let quiet = 0; quiet < 10; quiet++) {
      if (loading.size > 0) quiet = 0;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  };
}
