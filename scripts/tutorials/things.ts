import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { ElementHandle, Page } from "puppeteer-core";
import { runFfmpeg } from "../../main/media/ffmpeg.ts";
import type { Rect } from "./picture.ts";

/** The first words on a button or a tab, without its sign; or a selector that has a bracket or a dot. */
export type Thing = string;

/** A thing, or a place in it: so many pixels from its left edge. */
export type Target = Thing | { thing: Thing; from: number };

/** What stands in front counts: a dialog before the room behind it. */
export async function find(page: Page, thing: Thing): Promise<ElementHandle> {
  const search = (thing: string) => {
    const place = [...document.querySelectorAll("dialog[open]")].at(-1) ?? document.body;
    const isSelector = /[[.]/.test(thing);
    if (isSelector && place.matches(thing)) return place;
    const firstWords = (words: string) => words.replace(/^[^\p{L}\p{N}+]+/u, "").split("\n")[0];
    return [...place.querySelectorAll<HTMLElement>(isSelector ? thing : "button, [role=tab]")].find(
      (each) => {
        // biome-ignore lint/performance/useDomNodeTextContent: only it has lines.
        return each.checkVisibility() && (isSelector || firstWords(each.innerText) === thing);
      },
    );
  };
  const found = await page.waitForFunction(search, { timeout: 10_000 }, thing).catch(() => {
    throw new Error(`There is no "${thing}" in the window any more: mend the steps of the tutorial.`);
  });
  return found.asElement() as ElementHandle;
}

/** Waits until nothing moves any more but what moves all the time. */
export async function settled(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const isMoving = () =>
      document.getAnimations().some(({ effect, playState }) => {
        return playState === "running" && Number.isFinite(effect?.getComputedTiming().endTime);
      });
    for (let [still, waited] = [0, 0]; still < 4 && waited < 60; waited++) {
      await new Promise((resolve) => setTimeout(resolve, 40));
      await new Promise(requestAnimationFrame);
      still = isMoving() ? 0 : still + 1;
    }
  });
}

/** The file of the take in the monitor, and where its picture is. */
export async function shownTake(page: Page): Promise<{ file: string; place: Rect }> {
  return (await find(page, "video[src]")).evaluate((element) => {
    const { videoWidth, videoHeight, src } = element as HTMLVideoElement;
    const box = element.getBoundingClientRect();
    const scale = Math.min(box.width / videoWidth, box.height / videoHeight);
    const [width, height] = [videoWidth * scale, videoHeight * scale];
    const [x, y] = [box.x + (box.width - width) / 2, box.y + (box.height - height) / 2];
    return {
      file: decodeURIComponent(new URL(src).pathname).replace("/local", ""),
      place: { x, y, width, height },
    };
  });
}

/** JPEG files in base 64. */
export async function picturesOf(
  film: string,
  { from, seconds, perSecond }: { from: number; seconds: number; perSecond: number },
): Promise<string[]> {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "take-"));
  const wanted = `-vf fps=${perSecond} -q:v 2`.split(" ");
  await runFfmpeg([
    "-ss",
    `${from}`,
    "-t",
    `${seconds}`,
    "-i",
    film,
    ...wanted,
    path.join(folder, "%04d.jpg"),
  ]);
  const names = fs.readdirSync(folder).sort();
  const pictures = names.map((name) => fs.readFileSync(path.join(folder, name), "base64"));
  fs.rmSync(folder, { recursive: true });
  return pictures;
}
