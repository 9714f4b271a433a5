import fs from "node:fs";
import path from "node:path";
import puppeteer, { type Page } from "puppeteer-core";
import { findPrograms } from "../system/programs.mjs";
import { buildTestPages, builtPages } from "./built-pages.ts";
import "./calm-waits.ts";
import { longestWait } from "./longest-wait.ts";

/** One page of the window's sources in the real browser, without the studio behind it: for building blocks that
 *  need real keys, a real pointer and real layout. Files of the disk show as in the studio. */
export interface OpenPage {
  page: Page;
  close(): Promise<void>;
}

const origin = "http://studio.localhost";

export async function openPage(html: string, prepare?: (page: Page) => Promise<void>): Promise<OpenPage> {
  await buildTestPages();
  const browser = await puppeteer.launch({
    executablePath: findPrograms("browser")[0],
    pipe: true,
    defaultViewport: { width: 1440, height: 900 },
    args: ["--no-first-run", ...(process.getuid?.() === 0 ? ["--no-sandbox"] : [])],
  });
  const page = (await browser.pages())[0] as Page;
  page.setDefaultTimeout(longestWait);
  await page.setRequestInterception(true);
  page.on("request", (request) => {
    const { pathname, origin: asked } = new URL(request.url());
    if (asked !== origin) return void request.continue();
    const place = decodeURIComponent(pathname);
    const file = place.startsWith("/local/") ? place.slice("/local".length) : path.join(builtPages, place);
    if (!fs.existsSync(file)) return void request.respond({ status: 404 });
    const body = fs.readFileSync(file);
    const contentType = contentTypes[path.extname(file)];
    // Films are sought in.
    const [, first, last] = /^bytes=(\d+)-(\d*)/.exec(request.headers().range ?? "") ?? [];
    if (!first) return void request.respond({ contentType, body });
    const [from, to] = [Number(first), last ? Number(last) : body.length - 1];
    void request.respond({
      status: 206,
      contentType,
      headers: { "accept-ranges": "bytes", "content-range": `bytes ${from}-${to}/${body.length}` },
      body: body.subarray(from, to + 1),
    });
  });
  await prepare?.(page);
  await page.goto(`${origin}/${path.relative("ui", html)}`);
  return { page, close: () => browser.close() };
}

export const contentTypes: Record<string, string> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".css": "text/css",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};
