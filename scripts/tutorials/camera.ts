import { spawn } from "node:child_process";
import { once } from "node:events";
import type { Page } from "puppeteer-core";
import { findPrograms } from "../../system/programs.mjs";
import { holds, moving, type Part, partAround, travel } from "./moves.ts";
import { type Frame, openCuttingRoom, type Rect, size, type Words } from "./picture.ts";
import { find, picturesOf, settled, shownTake, type Target, type Thing } from "./things.ts";

const framesPerSecond = 48;
/** JPEG pictures have all values from 0 to 255, films don't. */
const colours =
  "-vf scale=in_range=full:out_range=tv:out_color_matrix=bt709,format=yuv420p -colorspace bt709 -color_primaries bt709 -color_trc bt709";
/** Of the takes that play in the studio. */
const takeFramesPerSecond = 24;

export type Camera = Awaited<ReturnType<typeof openCamera>>;

/** Films the studio's window: one says what to do in it, and how long that takes in the film. How long it really takes
 *  doesn't matter, so waiting is never seen, and a busy machine films as smoothly as any. */
export async function openCamera(page: Page, file: string) {
  const window = page.viewport()!;
  const whole: Rect = { x: 0, y: 0, ...{ width: window.width, height: window.height } };
  const { draw, lay, hand, close } = await openCuttingRoom();
  const encoder = spawn(findPrograms("ffmpeg")[0]!, [
    ...`-y -v error -f image2pipe -framerate ${framesPerSecond} -c:v mjpeg -i -`.split(" "),
    ...`-c:v libx264 -preset slow -crf 25 -movflags +faststart ${colours}`.split(" "),
    file,
  ]);
  encoder.stderr.pipe(process.stderr);
  const encoded = once(encoder, "exit");

  let frames = 0;
  /** Seconds of the film. */
  let now = 0;
  const nothing: Words = { head: "", text: "" };
  let [words, wordsBefore, title] = [nothing, nothing, nothing];
  const view = moving(whole, (from, to, part) => travel(from, to, part, whole));
  const pointer = moving({ x: whole.width / 2, y: whole.height / 2, isShown: 0 });
  const newest = moving({ part: 1 });
  const newWords = moving({ part: 1 });
  const click = moving({ part: 0 });
  const card = moving({ isShown: 1 });
  const full = moving({ part: 0 });
  let isCarrying = false;
  let drawn: { frame: string; picture: Buffer } | undefined;

  /** Lets the film go on for so many seconds. */
  async function hold(seconds: number): Promise<void> {
    for (const end = frames + Math.round(seconds * framesPerSecond); frames < end; frames++) {
      now = frames / framesPerSecond;
      const frame: Frame = {
        ...{ view: view.at(now), pointer: pointer.at(now), newest: newest.at(now).part, isCarrying },
        ...{ words, wordsBefore, newWords: newWords.at(now).part, click: click.at(now).part },
        ...{ full: full.at(now).part, title: { ...title, ...card.at(now) } },
      };
      const asWords = JSON.stringify(frame);
      if (drawn?.frame !== asWords) drawn = { frame: asWords, picture: await draw(frame) };
      if (!encoder.stdin.write(drawn.picture)) await once(encoder.stdin, "drain");
    }
    now = frames / framesPerSecond;
  }

  /** The window as it is now. Nobody comes nearer to a part than it is filmed. */
  function picture(part: Rect): Promise<string> {
    const clip = { ...part, scale: part === whole ? 2 : Math.min(2, size.width / part.width) };
    return page.screenshot({ type: "jpeg", quality: 92, encoding: "base64", clip });
  }

  /** A picture takes the place of what was there. */
  async function show(picture: string, part: Rect, seconds = 0): Promise<void> {
    await lay(picture, part);
    drawn = undefined;
    newest.go({ part: 0 }, now, 0);
    newest.go({ part: 1 }, now, seconds);
  }

  /** Shows the window as it is now, or the part of it that is in view. */
  const look = async (seconds = 0, part = whole) => show(await picture(part), part, seconds);

  async function boxOf(target: Target): Promise<Rect> {
    const { thing, from } = typeof target === "string" ? { thing: target } : target;
    const element = await find(page, thing);
    await element.scrollIntoView();
    const box = (await element.boundingBox())!;
    return from === undefined ? box : { ...box, x: box.x + from, width: 0 };
  }

  /** Moves to the part of the window around a thing. */
  async function goTo(
    target: Target,
    { seconds = 1.1, ...part }: Part & { seconds?: number } = {},
  ): Promise<void> {
    await moveTo(partAround(await boxOf(target), part, whole), seconds);
  }

  /** A take that fills the film makes way for the window again. */
  async function moveTo(part: Rect, seconds: number): Promise<void> {
    if (full.end().part === 1) await look(0.5);
    full.go({ part: 0 }, now, seconds);
    view.go(part, now, seconds);
  }

  /** Moves the pointer there, and the picture with it where that's out of sight. */
  async function point(target: Target, part: Part = {}): Promise<{ x: number; y: number }> {
    const box = await boxOf(target);
    const to = { x: box.x + box.width / 2, y: box.y + box.height * 0.6, isShown: 1 };
    const from = pointer.at(now);
    const isInView = full.end().part === 0 && holds(view.end(), box);
    if (!isInView) await moveTo(partAround(box, part, whole), 1.1);
    const seconds = Math.min(1.3, 0.45 + Math.hypot(to.x - from.x, to.y - from.y) / 900);
    pointer.go(to, now, seconds);
    await hold(Math.max(seconds, view.left(now)));
    await page.mouse.move(to.x, to.y);
    return to;
  }

  /** Nothing shows any more that it stood on it. */
  async function hidePointer(): Promise<void> {
    pointer.go({ ...pointer.at(now), isShown: 0 }, now, 0.3);
    await page.mouse.move(1, whole.height - 1);
  }

  return {
    page,
    hold,
    goTo,
    point,
    hidePointer,

    /** Ends the title, and shows the whole window. */
    async begin(head: string, text: string): Promise<void> {
      title = { head, text };
      await settled(page);
      await look();
      await hold(2);
      card.go({ isShown: 0 }, now, 0.6);
    },

    say(head: string, text: string): void {
      [wordsBefore, words] = [words, { head, text }];
      newWords.go({ part: 0 }, now, 0);
      newWords.go({ part: 1 }, now, 0.5);
    },

    /** Shows what has changed in the window since. */
    async refresh(seconds = 0.3): Promise<void> {
      await settled(page);
      await look(seconds);
      await hold(seconds);
    },

    async click(target: Target, part: Part = {}): Promise<void> {
      const { x, y } = await point(target, part);
      await hold(0.15);
      click.go({ part: 0 }, now, 0);
      click.go({ part: 1 }, now, 0.5);
      await hold(0.12);
      await page.mouse.click(x, y);
      await settled(page);
      await look(0.2);
      await hold(0.3);
    },

    /** Writes into the field that has the cursor. */
    async type(text: string): Promise<void> {
      await hidePointer();
      for (const piece of text.match(/.{1,3}/gs) ?? []) {
        await page.keyboard.type(piece);
        await look(0, view.end());
        await hold(0.085);
      }
      // What is out of sight may have changed with it.
      await look();
    },

    async drag(thing: Thing, place: Target): Promise<void> {
      const element = await find(page, thing);
      const { x, y } = await point(thing);
      const carried = await element.evaluateHandle(
        (element) => element.closest("[draggable=true]") ?? element,
      );
      const box = (await carried.asElement()!.boundingBox())!;
      await hand(await picture(box), box);
      await page.mouse.down();
      await page.mouse.move(x + 4, y + 4);
      await page.mouse.move(x + 8, y + 8);
      isCarrying = true;
      await look(0.15);
      await hold(0.3);
      const to = await boxOf(place);
      const end = { x: to.x + to.width * 0.4, y: to.y + to.height * 0.5, isShown: 1 };
      view.go(partAround(to, {}, whole), now, 1.6);
      pointer.go(end, now, 1.6);
      await hold(1.5);
      for (const step of [2, 1, 0]) await page.mouse.move(end.x - step, end.y);
      await look(0.15);
      await hold(0.5);
      await page.mouse.up();
      isCarrying = false;
      await settled(page);
      await look(0.2);
      await hold(0.3);
    },

    /** What goes on by itself, so many times as fast. The studio doesn't wait until its frames are drawn, so all is seen
     *  first, and shown then. */
    async watch(isOver: () => Promise<boolean>, speed: number): Promise<void> {
      const before = await picture(whole);
      const part = view.end();
      const seen: { picture: string; at: number }[] = [];
      for (let isLast = false; !isLast; ) {
        isLast = await isOver();
        seen.push({ picture: await picture(part), at: Date.now() });
      }
      await show(before, whole, 0.3);
      await hold(0.3);
      for (const [i, { picture, at }] of seen.entries()) {
        await show(picture, part);
        await hold(((seen[i + 1]?.at ?? at) - at) / 1000 / speed);
      }
    },

    /** Plays the take in the window without the buttons on it. It fills the film if it has its shape. */
    async play(from: number, seconds: number): Promise<void> {
      const { file, place } = await shownTake(page);
      view.go(place, now, 1);
      if (place.height > place.width) full.go({ part: 1 }, now, 1);
      const pictures = await picturesOf(file, { from, seconds, perSecond: takeFramesPerSecond });
      for (const picture of pictures) {
        await show(picture, place);
        await hold(1 / takeFramesPerSecond);
      }
    },

    /** Plays the cut from the playhead on, picture by picture. */
    async playCut(seconds: number): Promise<void> {
      for (let frame = 0; frame < seconds * takeFramesPerSecond; frame++) {
        await page.keyboard.press("ArrowRight");
        await page.evaluate(async () => {
          const isSeeking = () => [...document.querySelectorAll("video")].some(({ seeking }) => seeking);
          for (let [still, waited] = [0, 0]; still < 2 && waited < 100; waited++) {
            await new Promise(requestAnimationFrame);
            still = isSeeking() ? 0 : still + 1;
          }
        });
        await look(0, view.end());
        await hold(1 / takeFramesPerSecond);
      }
    },

    /** Ends on a card. */
    async end(head: string, text: string): Promise<void> {
      title = { head, text };
      card.go({ isShown: 1 }, now, 0.8);
      await hold(3);
    },

    async close(): Promise<void> {
      encoder.stdin.end();
      const [code] = await encoded;
      await close();
      if (code !== 0) throw new Error(`The film was not written: ffmpeg ended with ${code}.`);
    },
  };
}
