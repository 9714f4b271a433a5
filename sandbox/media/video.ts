import sharp from "sharp";
import type { Album } from "./album.ts";
import { drawCaption, stripHeight } from "./caption.ts";
import { linesIn, withoutLines } from "./dialogue.ts";
import { filmStills, framesPerSecond, lastFrameOf, type Still } from "./film.ts";
import { layer } from "./painting.ts";
import { readPrompt } from "./prompts.ts";
import { paintShots, type Shot } from "./shots.ts";
import { mixShots, speakShots, type TimedLine } from "./soundtrack.ts";
import { toBytes } from "./wave.ts";

export interface VideoOrder {
  shots: { prompt: string; seconds: number }[];
  width: number;
  height: number;
  seed: number;
  sound: boolean;
  firstFrame?: Uint8Array;
  lastFrame?: Uint8Array;
  /** The people whom prompts call `@Element1`, `@Element2`… */
  elements?: Uint8Array[];
  /** In the order in which the prompt counts them. */
  references?: Uint8Array[];
}

/** A video of exactly the length, shape and sound asked for. It shows what each shot says, the camera moves, and its
 *  people speak their lines. */
export async function makeVideo(order: VideoOrder, album: Album): Promise<Buffer> {
  const { width, height, sound } = order;
  const strip = stripHeight(width, height);
  const written = order.shots.map((shot) => ({ ...shot, lines: linesIn(shot.prompt) }));
  const [{ scenes, contents }, spoken] = await Promise.all([
    paintShots(order, written, height - strip, album),
    speakShots(written, sound),
  ]);
  const shots = written.map((shot, i) => ({ ...shot, lines: spoken[i]! }));
  const captions = (await Promise.all(shots.map((shot) => captionsOf(order, shot, strip)))).flat();
  // The next video often goes on from here.
  await album.remember(await lastFrameOf(scenes, captions, width), contents);
  return filmStills(scenes, captions, width, sound ? toBytes(mixShots(shots)) : undefined);
}

/** What the shot shows, and each line while it is spoken. */
async function captionsOf(
  order: VideoOrder,
  { prompt, seconds, lines }: Shot<TimedLine>,
  height: number,
): Promise<Still[]> {
  const { width, seed, references = [], elements = [] } = order;
  const draw = async (words: string, spoken: boolean) => {
    const pictures = [...(order.firstFrame ? [order.firstFrame] : []), ...elements, ...references];
    return layer(
      sharp(await drawCaption({ width, height, words, spoken, seed, references: pictures })).removeAlpha(),
    );
  };
  const subject = withoutLines(ownWords(prompt, order)) || prompt;
  const total = Math.round(seconds * framesPerSecond);
  const stills: Still[] = [];
  let shown = 0;
  const showUntil = async (second: number, words: string, spoken: boolean) => {
    const frames = Math.min(total, Math.round(second * framesPerSecond)) - shown;
    if (frames <= 0) return;
    stills.push({ picture: await draw(words, spoken), frames });
    shown += frames;
  };
  for (const { speaker, text, at, seconds: long } of lines) {
    await showUntil(at, subject, false);
    await showUntil(at + long, speaker && !speaker.startsWith("@") ? `${speaker}: ${text}` : text, true);
  }
  await showUntil(seconds, subject, false);
  return stills;
}

/** Shots of one scene often begin with the same sentences on its style. */
function ownWords(prompt: string, { shots }: VideoOrder): string {
  const sentences = readPrompt(prompt).subject.split(/(?<=[.!?])\s+/);
  const isOwn = (sentence: string) => !shots.every((shot) => shot.prompt.includes(sentence));
  const first = shots.length > 1 ? sentences.findIndex(isOwn) : 0;
  return sentences.slice(Math.max(0, first)).join(" ");
}
