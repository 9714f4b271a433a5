import type { Album } from "./album.ts";
import { linesIn } from "./dialogue.ts";
import { filmStills, lastFrameOf } from "./film.ts";
import { paintShots } from "./shots.ts";
import { mixShots, speakShots } from "./soundtrack.ts";
import { subtitlesOf } from "./subtitles.ts";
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
  const written = order.shots.map((shot) => ({ ...shot, lines: linesIn(shot.prompt) }));
  const [{ scenes, contents }, spoken] = await Promise.all([
    paintShots(order, written, height, album),
    speakShots(written, sound),
  ]);
  let start = 0;
  const subtitles = await Promise.all(
    written.map(({ seconds }, i) => {
      start += seconds;
      return subtitlesOf({ lines: spoken[i]!, seconds }, start - seconds, width, height);
    }),
  );
  // The next video often goes on from here.
  await album.remember(await lastFrameOf(scenes, width), contents);
  const shots = written.map((shot, i) => ({ ...shot, lines: spoken[i]! }));
  return filmStills(scenes, subtitles.flat(), width, sound ? toBytes(mixShots(shots)) : undefined);
}
