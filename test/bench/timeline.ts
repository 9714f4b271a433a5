/*
 * Compares how long one step of dragging, moving the playhead and zooming keeps the window busy on
 * a cut of 2,000 clips and on one of 20. Two studios run side by side with the same film and
 * differ only in the cut. `measureFrames` listens in each page and collects times, while `steps`
 * sends the input and takes the median. Each kind of step is judged by its best median from four
 * measurements.
 */
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Page } from "puppeteer-core";
import type { TakeRecord } from "../../common/takes.ts";
import type { Benchmark } from "../bench.ts";
import { cutOf } from "../cut-of-takes.ts";
import { featureFilm } from "../feature-film.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio } from "../studio.ts";

/** A hand works on the timeline of a feature as on that of a scene: at most 1.5 times as long for each step. */
export const timeline: Benchmark = {
  name: "A step on a timeline of 2,000 clips with their sounds, against 20",
  async run() {
    const [feature, scene] = [await openCut(2000), await openCut(20)];
    const best = { feature: await feature.measure(), scene: await scene.measure() };
    // In turn, and the best of each: a busy moment of the machine must not count for one of them only.
    for (let round = 0; round < 3; round++) {
      best.feature = fastest(best.feature, await feature.measure());
      best.scene = fastest(best.scene, await scene.measure());
    }
    await feature.close();
    await scene.close();
    return (["drag", "playhead", "zoom"] as const)
      .map((step) => {
        const [long, short] = [best.feature[step], best.scene[step]];
        return `${step} ${(long / short).toFixed(1)}× (${long.toFixed(1)} ms to ${short.toFixed(1)} ms)`;
      })
      .join(", ");
  },
};

interface StepTimes {
  drag: number;
  playhead: number;
  zoom: number;
}

function fastest(one: StepTimes, other: StepTimes): StepTimes {
  return {
    drag: Math.min(one.drag, other.drag),
    playhead: Math.min(one.playhead, other.playhead),
    zoom: Math.min(one.zoom, other.zoom),
  };
}

async function openCut(clips: number) {
  const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
  const film = featureFilm();
  placeFilm(home, "Feature", { ...film, cut: cutOf(film.takes as TakeRecord[], clips) });
  const studio = await startStudio({ home });
  const { page } = studio;
  await studio.signIn();
  // The listeners live in this document, so a reload would lose them. They ignore events until
  // `steps` has named the one to measure.
  await page.evaluate(measureFrames);
  await page.locator("header [role=tab] ::-p-text(EDIT)").click();
  await page.waitForSelector("[data-clip]");
  const box = (await (await page.$("[data-lane=v1]"))!.boundingBox())!;
  const x = box.x + 500;

  /** There and back, so that each round finds the same. */
  async function pull(y: number): Promise<number> {
    await page.mouse.move(x, y);
    await page.mouse.down();
    // The pointer goes from x + 4 at step 1 to x + 120 at step 30 and is back at x at step 60.
    const took = await steps(page, "pointermove", (step) =>
      page.mouse.move(x + 120 - Math.abs(step - 30) * 4, y),
    );
    await page.mouse.up();
    return took;
  }
  async function zoom(): Promise<number> {
    await page.keyboard.down("Control");
    // The wheel changes direction every six steps. Over 60 steps it turns 30 times each way.
    const took = await steps(page, "wheel", (step) =>
      page.mouse.wheel({ deltaY: step % 12 < 6 ? 100 : -100 }),
    );
    await page.keyboard.up("Control");
    return took;
  }
  return {
    // The three run one after the other, as they share one mouse. The first pull starts 10 pixels
    // inside the lane, the second 8 pixels above it.
    measure: async (): Promise<StepTimes> => ({
      drag: await pull(box.y + 10),
      playhead: await pull(box.y - 8),
      zoom: await zoom(),
    }),
    async close() {
      await studio.kill();
      fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

declare global {
  interface Window {
    stepTimes: number[];
  }
}

/** The median time for which one step keeps the window busy: with the event, and with the frame that shows it. */
async function steps(page: Page, event: string, take: (step: number) => Promise<unknown>): Promise<number> {
  // Empties the list, so that times of the gesture before don't mix with this one.
  await page.evaluate((event) => Object.assign(window, { stepTimes: [], measured: event }), event);
  for (let step = 1; step <= 60; step++) {
    await take(step);
    // Waits until the frame is through before the next step, so that events don't pile up in one
    // frame.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  }
  const times = await page.evaluate(() => window.stepTimes);
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}

/** Runs in the page. */
function measureFrames(): void {
  // A message arrives as a new task, after the handlers of the current one are done, and without
  // the delay that timers can have.
  const afterThisTask = (call: () => void) => {
    const channel = new MessageChannel();
    channel.port1.onmessage = call;
    channel.port2.postMessage(null);
  };
  const measure = ({ type }: Event) => {
    if (type !== (window as unknown as { measured: string }).measured) return;
    const began = performance.now();
    afterThisTask(() => {
      const handled = performance.now();
      // The wait between the handlers and the frame is left out. If handling takes 4 ms, the frame
      // comes 9 ms later and takes 6 ms, the step counts as 10 ms.
      requestAnimationFrame(() => {
        const frame = performance.now();
        afterThisTask(() => window.stepTimes.push(handled - began + performance.now() - frame));
      });
    });
  };
  // Capturing on the window starts the clock before handlers on the elements run, and a passive
  // listener doesn't hold up scrolling.
  for (const type of ["pointermove", "wheel"])
    addEventListener(type, measure, { capture: true, passive: true });
}
