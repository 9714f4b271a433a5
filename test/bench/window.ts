import { spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import puppeteer from "puppeteer-core";
import { studioFolders } from "../../main/studio.ts";
import { findPrograms } from "../../system/programs.mjs";
import type { Benchmark } from "../bench.ts";
import { featureFilm } from "../feature-film.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio, type TestStudioOptions } from "../studio.ts";

const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`;
const ratio = (a: number, b: number) => `${(a / b).toFixed(1)}×`;

const rounds = 5;
const median = (times: number[]) => times.toSorted((a, b) => a - b)[rounds >> 1]!;

/** As `npm start` does it on most days: signed in, with a feature film that was open last, and so often before that the
 *  browser has kept what it compiled. Both take turns, since a busy machine slows whoever is at it. */
export const startUp: Benchmark = {
  name: "The studio's first words, against the bare browser's",
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    placeFilm(home, "Feature", featureFilm({ media: path.join(studioFolders(home).films, "Feature") }));
    const options = { home, program: "scripts/start.mjs" };
    const firstStudio = await startStudio(options);
    await firstStudio.signIn();
    await firstStudio.stop();
    for (let start = 2; start < 4; start++) await timeStudio(options);
    const browserFolder = path.join(home, "bare");
    await timeBrowser(browserFolder);

    const studio: Start[] = [];
    const browser: number[] = [];
    for (let round = 0; round < rounds; round++) {
      studio.push(await timeStudio(options));
      browser.push(await timeBrowser(browserFolder));
    }
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    const [words, bare] = [median(studio.map(({ words }) => words)), median(browser)];
    const script = median(studio.map(({ script }) => script));
    return `${ratio(words, bare)} (${seconds(words)} to ${seconds(bare)}); the film's script is there after ${seconds(script)}`;
  },
};

/** In milliseconds since the program was started. */
interface Start {
  words: number;
  script: number;
}

async function timeStudio(options: TestStudioOptions): Promise<Start> {
  const began = Date.now();
  const studio = await startStudio(options);
  const script = await studio.page.waitForFunction(
    () => document.querySelector(".ProseMirror")?.textContent && performance.timeOrigin + performance.now(),
  );
  const start = {
    words: (await studio.page.evaluate(firstWords)) - began,
    script: ((await script.jsonValue()) as number) - began,
  };
  await studio.stop();
  return start;
}

async function timeBrowser(userDataDir: string): Promise<number> {
  const began = Date.now();
  const browser = await puppeteer.launch({
    executablePath: findPrograms("browser")[0],
    userDataDir,
    args: ["--no-sandbox", "data:text/html,Words"],
  });
  const page = (await browser.pages())[0]!;
  await page.waitForFunction(() => performance.getEntriesByName("first-contentful-paint").length > 0);
  const words = (await page.evaluate(firstWords)) - began;
  await browser.close();
  return words;
}

/** Runs in a page: when something to read was painted. */
function firstWords(): number {
  const [paint] = performance.getEntriesByName("first-contentful-paint");
  return performance.timeOrigin + paint!.startTime;
}

export const bridge: Benchmark = {
  name: "A round trip over the bridge, 20 MB against 1 KB",
  async run() {
    const studio = await startStudio();
    const times = await studio.page.evaluate(async () => {
      const roundTrip = async (size: number, times: number) => {
        const text = "x".repeat(size);
        const began = performance.now();
        // A request that ignores what it is sent.
        for (let i = 0; i < times; i++) await window.desktopChrome?.ask("project:getCurrentInfo", text);
        return (performance.now() - began) / times;
      };
      await roundTrip(1000, 20);
      return [await roundTrip(20_000_000, 5), await roundTrip(1000, 200)] as const;
    });
    await studio.stop();
    return `${times[0].toFixed(1)} ms to ${times[1].toFixed(2)} ms`;
  },
};

export const localFile: Benchmark = {
  name: "A 2 GB file through the window's file route, against cat",
  async run() {
    const studio = await startStudio();
    const file = path.join(studio.home, "long.mp4");
    const handle = fs.openSync(file, "w");
    const piece = Buffer.alloc(64 * 1024 * 1024, 7);
    for (let i = 0; i < 32; i++) fs.writeSync(handle, piece);
    fs.closeSync(handle);

    const catBegan = performance.now();
    await once(spawn("cat", [file], { stdio: ["ignore", "ignore", "inherit"] }), "exit");
    const cat = performance.now() - catBegan;
    const page = await studio.page.evaluate(async (file) => {
      const began = performance.now();
      const reader = (await fetch(`/local${file}`)).body!.getReader({ mode: "byob" });
      // Read into the same memory again and again, as `cat` does.
      let piece = new Uint8Array(1024 * 1024);
      while (piece.length > 0) piece = (await reader.read(new Uint8Array(piece.buffer))).value!;
      return performance.now() - began;
    }, file);
    await studio.stop();
    return `${ratio(page, cat)} (${seconds(page)} to ${seconds(cat)})`;
  },
};
