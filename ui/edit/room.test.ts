/*
 * Drives the EDIT room of a running studio through a browser page, over a film whose takes are
 * plain greys made with ffmpeg, so that one pixel tells which take is seen. One studio, one home
 * folder and one timeline serve the whole run. The tests depend on their order: the sound test
 * drops the text file written by the import test, and the last test first closes the dialog that
 * the export test leaves open. What the page shows is mostly polled, while files are read straight
 * from the disk.
 */
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { TakeRecord } from "../../common/takes.ts";
import { studioFolders } from "../../main/studio.ts";
import { dropFiles } from "../../test/drag.ts";
import { placeFilm } from "../../test/place-film.ts";
import { startStudio, type TestStudio } from "../../test/studio.ts";
import { temporaryFolder } from "../../test/temporary-folder.ts";

const home = temporaryFolder();
const media = path.join(studioFolders(home).films, "Harbour/Takes/scene-1");
let studio: TestStudio;
let film: string;

beforeAll(async () => {
  fs.mkdirSync(media, { recursive: true });
  // Far enough apart to stay distinct when a picture is rounded to tenths of white: 4, 8 and 6.
  const greys = { dark: "0x606060", bright: "0xc0c0c0", away: "0x909090" };
  const takes = Object.entries(greys).map(([name, grey], index) => {
    // The first one came from outside, without its length.
    const metadata = { filePath: shoot(name, grey), duration: index && 2, rating: "green" };
    const createdAt = "2026-03-14T15:09:26.535Z";
    return { id: name, sceneNumber: 1, takeNumber: index + 1, createdAt, metadata } as TakeRecord;
  });
  // The metadata is replaced as a whole, so these takes have a length but no filePath.
  const elsewhere = [2, 3, 4].map((sceneNumber) => {
    return { ...takes[0]!, id: `scene${sceneNumber}`, sceneNumber, metadata: { duration: 2 } } as TakeRecord;
  });
  film = placeFilm(home, "Harbour", {
    takes: [...takes, ...elsewhere],
    scenes: [{ number: 1, heading: "EXT. HARBOUR - DUSK" }] as never,
  });
  studio = await startStudio({ home });
  await studio.signIn();
  // Takes whose videos are gone when the film is opened leave its list, and the browser would keep what it has read.
  await studio.bridge("scanTakesFromDisk", "Harbour");
  // Moved rather than deleted: the second test puts it back under the same path.
  fs.renameSync(path.join(media, "away.mp4"), path.join(home, "away.mp4"));
  await studio.page.locator(`::-p-aria([name="EDIT"])`).click();
});
// If the setup fails before a studio exists, there is nothing to stop, and the first error stays
// the one reported.
afterAll(() => studio?.stop());

/** Two seconds in one grey, among the media of the film. */
function shoot(name: string, grey: string): string {
  const file = path.join(media, `${name}.mp4`);
  const picture = `color=${grey}:s=64x36:r=24`;
  // Blocks until the file is complete and throws if ffmpeg fails, so a caller can use the path at
  // once. The pixel format is set because browsers widely play H.264 only in 4:2:0.
  execFileSync("ffmpeg", [
    "-v",
    "error",
    "-f",
    "lavfi",
    "-t",
    "2",
    "-i",
    picture,
    "-pix_fmt",
    "yuv420p",
    file,
  ]);
  return file;
}

/**
 * Text of neighbouring elements runs together without spaces, which is why some expected strings
 * below look odd.
 */
const monitor = (name: string) =>
  studio.page.$eval(`[aria-label="${name}"]`, (section) => section.textContent);
const press = (key: "Space" | "Home" | "Escape" | "i" | "o" | ",") => studio.page.keyboard.press(key);

test("a take is looked through, marked and laid into the cut, which plays without a black frame", async () => {
  const { page } = studio;
  expect(await monitor("Program")).toContain("Add clips to the timeline to preview");
  const lengthInBin = () => page.$eval("[data-take=dark]", (card) => card.textContent);
  // "T1" and "0:02" joined. The take was stored with a duration of 0, so these two seconds must
  // come from the video itself.
  await expect.poll(lengthInBin).toBe("T10:02");
  // Clicks the scrub bar at a share of its width: 0.5 of a two second take is about 1 s.
  const scrubTo = async (part: number) => {
    const { x, y, width } = (await (await page.$('[aria-label="Source"] input[type=range]'))!.boundingBox())!;
    await page.mouse.click(x + width * part, y + 5);
  };
  // Bright is laid first and dark second, yet dark plays first: Home takes the playhead back to 0,
  // so the second clip goes in before the first.
  for (const take of ["bright", "dark"]) {
    await page.click(`[data-take=${take}]`);
    await expect.poll(() => monitor("Source")).toContain("/ 00:00:02:00");
    await press("i");
    await scrubTo(0.5);
    await press("o");
    // Half of two seconds may fall a frame short of 1 s, so both 0 and 1 are accepted.
    await expect.poll(() => monitor("Source")).toMatch(/O: 00:00:0[01]/);
    await press(",");
    await press("Home");
  }
  // The out mark would lie before it.
  await scrubTo(0.8);
  // In at about 1.6 s, while the out mark stands near 1 s: the older mark has to go.
  await press("i");
  await expect.poll(() => monitor("Source")).not.toContain("O: ");
  await expect.poll(() => monitor("Program")).toContain("Scene 1 · Take 1");

  /** What is seen while it plays, in tenths of white, each picture once. */
  const seen = await page.evaluate(async () => {
    const program = document.querySelector('[aria-label="Program"]')!;
    const canvas = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true })!;
    // Waits for the next animation frame, then reads one pixel of the video that is not hidden.
    // The canvas is cleared first, so with no video in sight the result is 0 and not the picture
    // from before.
    const look = async () => {
      await new Promise(requestAnimationFrame);
      const video = [...program.querySelectorAll("video")].find((video) => !video.hidden);
      canvas.clearRect(0, 0, 1, 1);
      if (video) canvas.drawImage(video, 0, 0, 1, 1);
      // Red is enough for a grey. Dark is 96 / 25.5 = 3.8, so 4, and bright is 192 / 25.5 = 7.5,
      // so 8.
      return Math.round(canvas.getImageData(0, 0, 1, 1).data[0]! / 25.5);
    };
    // Play is pressed only once the dark picture is really drawn, or the list could begin with the
    // black of a video still loading.
    while ((await look()) !== 4);
    program.querySelector<HTMLElement>('[aria-label="Play/Pause"]')!.click();
    const greys: number[] = [];
    while (!program.textContent.includes("No clip at playhead position")) {
      const grey = await look();
      // Only changes are kept, however many frames a picture lasts.
      if (grey !== greys.at(-1)) greys.push(grey);
    }
    return greys;
  });
  // Dark, bright, then nothing after the end. A black frame at the cut would give 4, 0, 8, 0.
  expect(seen).toEqual([4, 8, 0]);

  // The button that was pressed has the focus again, and Space plays all the same.
  await page.click('[aria-label="Program"] ::-p-text(Export)');
  await page.waitForSelector("dialog");
  await press("Escape");
  await page.waitForSelector("dialog", { hidden: true });
  await press("Home");
  await press("Space");
  // After Home the time is 00:00:00:00, which this pattern does not match.
  await page.waitForFunction(() =>
    /00:00:0[01]:(0[1-9]|[12])/.test(document.querySelector('[aria-label="Program"]')!.textContent),
  );
  // Had Space pressed the focused Export button, its dialog would be open again.
  expect(await page.$("dialog")).toBeNull();
});

test("a take whose disk is away says so while it plays, and is back as soon as that is", async () => {
  const { page } = studio;
  await page.click("[data-take=away]");
  await page.waitForSelector("[aria-label=Source] [role=alert]");
  await press("Home");
  await press(",");
  await press("Space");
  // Asks for the element on top at the centre of the picture, so a message that is in the page but
  // covered by something else does not count.
  const inTheMiddle = () =>
    page.$eval("[aria-label=Program] [class*=players]", (picture) => {
      const { x, y, width, height } = picture.getBoundingClientRect();
      return document.elementFromPoint(x + width / 2, y + height / 2)?.textContent;
    });
  await expect.poll(inTheMiddle).toBe("This video can’t be played.");

  fs.renameSync(path.join(home, "away.mp4"), path.join(media, "away.mp4"));
  await press("Home");
  // The window never really loses the focus here, so the event that makes the studio look for the
  // file again is sent by hand.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  // Empty text means that the message no longer lies over the picture.
  await expect.poll(inTheMiddle).toBe("");
  await page.waitForSelector("[data-lane=v1] [data-clip]:last-child img");
  await page.waitForSelector("[data-take=away] img");
  await page.waitForSelector("[aria-label=Source] [role=alert]", { hidden: true });
});

test("files from outside join the bin, and a deleted take leaves the film and the disk", async () => {
  const { page } = studio;
  const drop = (...files: string[]) => dropFiles(page, "[aria-label='Clip Bin']", ...files);
  const notes = path.join(home, "notes.txt");
  fs.writeFileSync(notes, "");
  await drop(notes);
  await expect.poll(() => monitor("Clip Bin")).toContain("Only videos");
  // A mixed drop: the video is taken in and the text file is still refused with the message.
  await drop(notes, shoot("title", "0x808080"));
  // The heading, the count of 1, the name and the length 0:02, run together.
  await expect.poll(() => monitor("Clip Bin")).toMatch(/Imports1title.mp40:02/);
  await expect.poll(() => monitor("Clip Bin")).toContain("Only videos");
  expect(fs.readdirSync(path.join(film, "takes/imports"))).toEqual(["title.mp4"]);
  // Compares right edges, as the bin scrolls sideways: a card beyond the edge exists but is not
  // seen.
  const isInSight = () =>
    page.$eval("[aria-label='Clip Bin'] [data-tip='title.mp4']", (card) => {
      const bin = card.closest("[data-scrolls=x]")!.getBoundingClientRect();
      return card.getBoundingClientRect().right <= bin.right;
    });
  await expect.poll(isInSight).toBe(true);
  const more = Array.from({ length: 20 }, (_, index) => path.join(home, `title ${index}.mp4`));
  for (const file of more) fs.copyFileSync(path.join(media, "title.mp4"), file);
  // Back to the far left, so that the last new card can only appear if the bin scrolls to it by
  // itself.
  await page.$eval("[aria-label='Clip Bin'] [data-scrolls=x]", (columns) => columns.scrollTo({ left: 0 }));
  await drop(...more);
  // Only what is in sight is drawn.
  await page.waitForSelector("[data-tip='title 19.mp4']");

  await page.click("[data-take=dark]");
  await page.click("[data-take=dark]", { button: "right" });
  await page.locator("::-p-text(Delete Take…)").click();
  await page.locator(`dialog ::-p-aria([name="Delete"])`).click();
  await page.waitForSelector("[data-take=dark]", { hidden: true });
  // The deleted take was loaded in the Source by the first click, so that monitor has to let go of
  // it too.
  expect(await monitor("Source")).toContain("Click a take in the Clip Bin to load");
  expect(fs.existsSync(path.join(media, "dark.mp4"))).toBe(false);
});

test("a video that can't be decoded says so in both monitors, and a browser's recording has its length", async () => {
  const { page } = studio;
  const sources = ["-f", "lavfi", "-i", "testsrc=s=64x36:r=24:d=3", "-f", "lavfi", "-i", "sine=d=3"];
  // Makes a three second film with picture and tone in the given coding, drops it on the bin and
  // loads it by a click.
  const bring = async (name: string, ...coding: string[]) => {
    execFileSync("ffmpeg", ["-v", "error", ...sources, ...coding, path.join(home, name)]);
    await dropFiles(page, "[aria-label='Clip Bin']", path.join(home, name));
    await page.locator(`[data-tip="${name}"]`).click();
  };
  // No browser shows these pictures, as some show no phone's.
  await bring("phone.mp4", "-c:v", "mpeg4");
  await page.waitForSelector("[aria-label=Source] ::-p-text(This video can’t be played.)");
  await press("Home");
  await press(",");
  await page.waitForSelector("[aria-label=Program] ::-p-text(This video can’t be played.)");

  // With this option ffmpeg writes the file as a live stream, with no duration in its header, much
  // as a browser's recorder does.
  await bring("recording.webm", "-live", "1");
  await expect.poll(() => monitor("Source")).toContain("/ 00:00:03:00");
  await press(",");
  await page.waitForSelector("[aria-label=Program] [role=alert]", { hidden: true });
  // Counts different pictures on the lane, so one picture repeated along the clip would not pass.
  await page.waitForFunction(
    () =>
      new Set(
        [...document.querySelectorAll("[data-lane=v1] [data-clip] img")].map(
          (img) => (img as HTMLImageElement).src,
        ),
      ).size > 2,
  );
});

test("a sound from outside is listed in COMPOSE at its real length, and what can't be used says so", async () => {
  const { page } = studio;
  await studio.enter("COMPOSE");
  const drop = (...files: string[]) => dropFiles(page, "::-p-text(Drag files here)", ...files);
  // Loud, then silent: by the size of its beginning it would be much shorter.
  const sound = path.join(home, "rain.aac");
  // The volume is 1 for the first 20 seconds and 0 for the last 10. It is worked out anew for each
  // frame, or it would keep its first value.
  const source = "anoisesrc=d=30,volume='lt(t,20)':eval=frame";
  execFileSync("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", source, sound]);
  await drop(sound);
  await page.waitForSelector("article ::-p-text(0:30)");

  const broken = path.join(home, "broken.mp3");
  fs.writeFileSync(broken, "no sound");
  // The text file is refused for its kind. The other has the name of a sound, so it is listed and
  // fails only when played.
  await drop(path.join(home, "notes.txt"), broken);
  await page.waitForSelector("::-p-text(Only sounds)");
  await studio.press("Play broken.mp3");
  await page.waitForSelector("dialog ::-p-text(This sound can’t be played.)");
  await page.keyboard.press("Escape");
  await page.waitForSelector("dialog", { hidden: true });
  await studio.enter("EDIT");
});

test("an export goes on while the window is reloaded, is shown again and can be stopped", async () => {
  const { page } = studio;
  // The last picture of a take stays for as long as its clip lies there.
  const clip = { filePath: path.join(media, "bright.mp4"), sourceIn: 0, sourceOut: 99_999, at: 0 };
  const outputPath = path.join(home, "Harbour.mp4");
  // With void the page does not hand back the promise, or evaluate would wait for the export to
  // end.
  await page.evaluate((request) => void window.studioBridge!.sequenceExport(request), {
    clips: [clip],
    sounds: [],
    outputPath,
    quality: "high" as const,
  });
  await page.reload();
  await page.waitForSelector("dialog ::-p-text(Harbour.mp4)");
  await page.locator("dialog ::-p-text(Stop Export)").click();
  await page.locator(`dialog ::-p-aria([name="Stop"])`).click();
  await page.waitForSelector("dialog ::-p-text(Save to Downloads as)");
  expect(fs.readdirSync(home).filter((name) => name.includes("film"))).toEqual([]);
});

test("a video on its way is copied once, and its film says so wherever one has looked meanwhile", async () => {
  const { page } = studio;
  await press("Escape");
  await page.waitForSelector("dialog", { hidden: true });
  await page.evaluate(() => {
    // Taken out before it is replaced below, or the new function would call itself. The real copy
    // is still made, but its promise never settles, so the import stays under way.
    const { importDroppedMedia } = window.studioBridge!;
    // As slow as the largest of files.
    window.studioBridge!.importDroppedMedia = (files) =>
      importDroppedMedia(files).then(() => new Promise(() => {}));
  });
  const [first, second] = [shoot("pier", "0x404040"), shoot("quay", "0x505050")];
  const hint = () => page.$eval("[aria-label='Clip Bin'] header", (header) => header.textContent);
  for (const file of [first, first, second]) await dropFiles(page, "[aria-label='Clip Bin']", file);
  await expect.poll(hint).toBe("Clip BinImporting...");
  await studio.enter("COMPOSE");
  await studio.enter("EDIT");
  // Read once, without polling: the hint has to be there as soon as the room is back.
  expect(await hint()).toBe("Clip BinImporting...");
  // Matches by the beginning of the name, so a second copy of pier under a longer name would show
  // up as well.
  const copies = () =>
    fs.readdirSync(path.join(film, "takes/imports")).filter((name) => /^(pier|quay)/.test(name));
  await expect.poll(copies).toEqual(["pier.mp4", "quay.mp4"]);

  await page.keyboard.down("Control");
  await page.keyboard.press("w");
  await page.keyboard.up("Control");
  await expect.poll(hint).toBe("Clip Bindrop media to import");
});
