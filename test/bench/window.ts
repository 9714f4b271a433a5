import { spawn } from "node:child_process";
import { once } from "node:events";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import puppeteer from "puppeteer-core";
import { findPrograms } from "../../system/programs.mjs";
import type { Benchmark } from "../bench.ts";
import { startStudio } from "../studio.ts";

const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`;
const ratio = (a: number, b: number) => `${(a / b).toFixed(1)}×`;

/** The second start in the same home, as on every day but the first. */
export const startUp: Benchmark = {
  name: "A painted window, against the bare browser",
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    await (await startStudio({ home })).stop();
    const studioBegan = performance.now();
    const studio = await startStudio({ home });
    await studio.page.evaluate(() => new Promise(requestAnimationFrame));
    const studioTook = performance.now() - studioBegan;
    await studio.stop();

    const options = {
      executablePath: findPrograms("browser")[0],
      userDataDir: path.join(home, "bare"),
      args: ["--no-sandbox"],
    };
    await (await puppeteer.launch(options)).close();
    const browserBegan = performance.now();
    const browser = await puppeteer.launch(options);
    await (await browser.pages())[0]?.evaluate(() => new Promise(requestAnimationFrame));
    const browserTook = performance.now() - browserBegan;
    await browser.close();
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    return `${ratio(studioTook, browserTook)} (${seconds(studioTook)} to ${seconds(browserTook)})`;
  },
};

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
