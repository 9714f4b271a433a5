/*
 * Holds the monitor against the exported film, frame by frame around each transition. The setup
 * shoots grey clips with ffmpeg, lays them end to end with a different transition at each cut, and
 * opens the studio on them. The test exports that cut, boils each frame of the film down to one
 * grey value, then walks the playhead forward and compares the middle of the monitor with it. The
 * export has to come first, since its frames are the measure.
 */
import { execFileSync } from "node:child_process";
import path from "node:path";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Clip, TransitionType } from "../../../common/edit/timeline.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { cutOf } from "../../../test/cut-of-takes.ts";
import { placeFilm } from "../../../test/place-film.ts";
import { startStudio, type TestStudio } from "../../../test/studio.ts";
import { temporaryFolder } from "../../../test/temporary-folder.ts";

/**
 * Returns what ffmpeg writes to its standard output, as bytes. A failed run throws, and so fails
 * the setup or the test that called it.
 */
const ffmpeg = (...args: string[]) => execFileSync("ffmpeg", ["-v", "error", ...args]);
const types = ["cross_dissolve", "fade_black", "fade_white", "dip_white"] as const satisfies TransitionType[];
const home = temporaryFolder();
let studio: TestStudio;

/** Two seconds in a grey that grows lighter with each frame. */
function shoot(id: string, grey: string): TakeRecord {
  const filePath = path.join(home, `${id}.mp4`);
  // Grey "40" becomes 0x404040, and brightness rises by a twentieth per frame, so a picture from
  // the wrong moment has another grey. No shell is involved: the inner quotes are for ffmpeg's own
  // filter syntax.
  const picture = `color=0x${grey.repeat(3)}:s=64x36:r=24,hue=b='n/20'`;
  ffmpeg("-f", "lavfi", "-t", "2", "-i", picture, "-pix_fmt", "yuv420p", "-crf", "5", filePath);
  const metadata = { filePath, duration: 2 };
  return { id, sceneNumber: 1, takeNumber: 1, createdAt: "2026-03-14T15:09:26.535Z", metadata } as TakeRecord;
}

/** Frames of each clip: shorter than its file, which ends before the next one has come in. */
const length = 30;

/** Older cuts lie between frames. */
const between = 0.4;

/** A clip for each transition. */
beforeAll(async () => {
  const takes = ["40", "90", "20", "70", "50"].map((grey, index) => shoot(`take${index}`, grey));
  // Clip 1 runs from 30.4 to 60.4 frames, and clip 2 starts at exactly 60.4, so there is no gap
  // between them. The first clip has nothing before it and gets no transition, which is why there
  // is one take more than there are types.
  const place = (_: Clip, index: number): Partial<Clip> => ({
    ...{ timelineIn: (index * length + between) / 24, timelineOut: ((index + 1) * length + between) / 24 },
    ...{ sourceIn: 0, sourceOut: length / 24 },
    ...(index > 0 && { transitionIn: { type: types[index - 1]!, duration: 1 } }),
  });
  placeFilm(home, "Harbour", { takes, cut: cutOf(takes, takes.length, place) as never });
  studio = await startStudio({ home });
  await studio.signIn();
  await studio.enter("EDIT");
  await studio.page.waitForSelector("[data-clip]");
});
// If the setup fails before the studio has started, there is nothing to stop.
afterAll(() => studio?.stop());

test("two presses on Export make one film, and the monitor shows each transition as that does", async () => {
  const { page } = studio;
  const film = path.join(home, "Harbour.mp4");
  await page.click("[aria-label=Program] ::-p-text(Export)");
  await page.locator(`dialog ::-p-aria([name="Save to Downloads as"])`).fill(film);
  // Wraps the export before the button is pressed, and leaves one "x" on the page for each call.
  // The double click below must leave just one.
  await page.evaluate(() => {
    const { sequenceExport } = window.studioBridge!;
    window.studioBridge!.sequenceExport = (request) => {
      document.body.dataset.exports = `${document.body.dataset.exports ?? ""}x`;
      return sequenceExport(request);
    };
  });
  await page.locator(`dialog ::-p-aria([name="Export"][role="button"])`).click({ count: 2 });
  await page.locator("dialog ::-p-text(Done)").click();
  expect(await page.evaluate(() => document.body.dataset.exports)).toBe("x");
  // Each frame shrinks to a single pixel of one byte, so `filmed[n]` is the grey of frame n.
  const filmed = ffmpeg("-i", film, "-vf", "scale=1:1:flags=area,format=gray", "-f", "rawvideo", "-");

  const picture = (await page.$("[aria-label=Program] [class*=players]"))!;
  // The first byte is the red channel, which is enough for a grey picture.
  const shown = async () => {
    const middle = { left: 200, top: 150, width: 50, height: 50 };
    return (
      await sharp(await picture.screenshot())
        .extract(middle)
        .resize(1, 1)
        .raw()
        .toBuffer()
    )[0]!;
  };
  await page.keyboard.press("Home");
  let frame = 0;
  for (const [index] of types.entries()) {
    // Right before the cut, at it, a quarter in, in the middle, at the end and behind it.
    for (const place of [-1, 0, 6, 12, 23, 24]) {
      // The first cut is at frame 30, so its places run from 29 to 54, and those of the second
      // begin at 59. The frames only ever rise, so pressing the right arrow is enough.
      const due = length * (index + 1) + place;
      for (; frame < due; frame++) await page.keyboard.press("ArrowRight");
      const apart = async () => Math.abs((await shown()) - filmed[due]!);
      // The players seek in their own time, so the screenshot is repeated until the right picture
      // has arrived. Less than 4 of 255 steps apart counts as equal.
      await expect.poll(apart, { message: `${types[index]}, frame ${place}` }).toBeLessThan(4);
    }
  }
});
