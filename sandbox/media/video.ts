import type { Album } from "./album.ts";
import { linesIn } from "./dialogue.ts";
import { film } from "./film.ts";
import { isSamePerson } from "./looks.ts";
import { filmShot, paintShot, type SetUp, setUpFrom } from "./shots.ts";
import { mixShots, speakShots } from "./soundtrack.ts";
import { readStory } from "./story.ts";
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

/** A video of exactly the length, shape and sound asked for. It shows what each shot says, and its people speak their
 *  lines. */
export async function makeVideo(order: VideoOrder, album: Album): Promise<Buffer> {
  const { width, height, seed, sound, lastFrame } = order;
  const size = { width, height };
  const shots = order.shots.map((shot) => ({ ...shot, lines: linesIn(shot.prompt) }));
  const speaking = speakShots(shots, sound);
  const story = await readStory(order, shots, album);
  const painted = await Promise.all(shots.map((shot, i) => paintShot(shot, i, story, size, seed)));
  if (story.opening) {
    const [asked] = painted[0] as [SetUp];
    const opening = await setUpFrom(story.opening.picture, story.opening, size);
    const isThere = (person: SetUp["people"][number]) =>
      opening.people.some((before) => isSamePerson(before, person));
    // Where it shows others than the first shot, that one follows soon.
    if (asked.people.every(isThere)) painted[0]![0] = { ...opening, move: asked.move };
    else painted[0]!.splice(0, 1, opening, { ...asked, begins: () => Math.min(1, shots[0]!.seconds / 3) });
  }
  if (lastFrame) {
    const end = await setUpFrom(lastFrame, await album.contentsOf(lastFrame), size);
    const { seconds } = shots.at(-1)!;
    painted.at(-1)!.push({ ...end, begins: () => seconds - Math.min(1, seconds / 3) });
  }

  const spoken = await speaking;
  const filmed = await Promise.all(shots.map((shot, i) => filmShot(shot, spoken[i]!, painted[i]!, story)));
  let start = 0;
  const subtitles = await Promise.all(
    shots.map(({ seconds }, i) => {
      start += seconds;
      return subtitlesOf({ lines: spoken[i]!, seconds }, start - seconds, width, height);
    }),
  );
  // The next video often goes on from here.
  const { stage, ...contents } = painted.at(-1)!.at(-1)!;
  await album.remember(stage.still, contents);
  const timed = shots.map((shot, i) => ({ ...shot, lines: spoken[i]! }));
  return film(filmed.flat(), subtitles.flat(), sound ? toBytes(mixShots(timed)) : undefined);
}
