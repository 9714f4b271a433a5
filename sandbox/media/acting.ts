import type { Dice } from "./dice.ts";
import { framesPerSecond } from "./film.ts";
import type { Acting } from "./people.ts";
import type { TimedLine } from "./soundtrack.ts";
import { loudness, samplesPerSecond } from "./wave.ts";

/** What somebody does in each frame of a shot: their lips follow what they say, and they blink. */
export function perform(lines: TimedLine[], frames: number, dice: Dice): Acting[] {
  const acting = Array.from({ length: frames }, (): Acting => ({}));
  for (const line of lines) {
    const start = Math.round(line.at * framesPerSecond);
    const mouths = mouthsOf(line);
    const brows = /\?\s*$/.test(line.text) ? 1 : /!\s*$/.test(line.text) ? -1 : 0;
    mouths.forEach((mouth, i) => {
      const moment = acting[start + i];
      if (moment) Object.assign(moment, { mouth, brows });
    });
    // Who speaks leans a little towards the other, and back.
    for (let i = -1; i < mouths.length + 1; i++) {
      const moment = acting[start + i];
      if (moment) moment.lean = i < 0 || i >= mouths.length ? 0.5 : 1;
    }
  }
  const blink = [0, 0];
  let next = dice.between(0.4, 2.4);
  while (next * framesPerSecond < frames) {
    const at = Math.round(next * framesPerSecond);
    blink.forEach((lids, i) => {
      if (acting[at + i]) acting[at + i]!.lids = lids;
    });
    next += dice.between(1.8, 4.5);
  }
  return acting;
}

/** How far the mouth is open in each frame of a line, from 0 to 3. */
function mouthsOf({ text, wave, seconds }: TimedLine): number[] {
  const step = Math.round(samplesPerSecond / framesPerSecond);
  const heard = Array.from({ length: Math.round(seconds * framesPerSecond) }, (_, i) =>
    loudness(wave.subarray(i * step, (i + 1) * step)),
  );
  const loudest = Math.max(...heard);
  const open = loudest > 0 ? heard.map((value) => value / loudest) : spelled(text, heard.length);
  return open.map((share) => (share > 0.55 ? 3 : share > 0.26 ? 2 : share > 0.08 ? 1 : 0));
}

/** For a film without sound: a mouth opens for vowels and shuts between words. */
function spelled(text: string, length: number): number[] {
  return Array.from({ length }, (_, i) => {
    const letter = text[Math.floor((i * text.length) / length)]!;
    return /[aeiouyäöü]/i.test(letter) ? (i % 3 === 0 ? 1 : 0.5) : /[bmp\s.,;:!?…—]/i.test(letter) ? 0 : 0.2;
  });
}
