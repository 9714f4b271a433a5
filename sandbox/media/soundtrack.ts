import type { Line } from "./dialogue.ts";
import { effectWave } from "./effects.ts";
import { speakAll } from "./speech.ts";
import { layOver, samplesPerSecond, silence, type Wave } from "./wave.ts";
import { isWomansName } from "./womens-names.ts";

/** A line at its time in the shot. */
export interface TimedLine extends Line {
  at: number;
  seconds: number;
  wave: Wave;
}

/** Has the people of each shot speak one after another, faster when they have much to say in little time. */
export async function speakShots(
  shots: { lines: Line[]; seconds: number }[],
  aloud: boolean,
): Promise<TimedLine[][]> {
  const speeches = shots.map(({ lines, seconds }) => {
    const needed = lines.reduce((sum, line) => sum + secondsFor(line.text), 0);
    const pace = Math.min(2, Math.max(1, needed / (seconds - 0.5)));
    return lines.map(({ speaker, text }) => ({
      text,
      gender: speaker && (isWomansName(speaker) ? "female" : "male"),
      seed: speaker,
      pace,
    }));
  });
  const waves = aloud
    ? await speakAll(speeches.flat())
    : speeches.flat().map(({ text, pace }) => silence(secondsFor(text) / pace));
  return shots.map(({ lines, seconds }) => {
    const spoken = lines.map((line) => {
      const wave = waves.shift()!;
      return { ...line, wave, seconds: wave.length / samplesPerSecond };
    });
    // Nobody answers in the moment of the cut when there is time for a look.
    const left = Math.max(0, seconds - spoken.reduce((sum, line) => sum + line.seconds + 0.15, 0.25));
    let next = 0.25 + Math.min(1, left * 0.2);
    return spoken.map((line) => {
      const timed = { ...line, at: next };
      next += line.seconds + 0.15 + Math.min(0.6, left * 0.12);
      return timed;
    });
  });
}

/** People say about two and a half words a second. */
function secondsFor(text: string): number {
  return 0.4 + text.split(/\s+/).length / 2.6;
}

/** The noises of the place, and over them the lines. */
export function mixShots(shots: { prompt: string; seconds: number; lines: TimedLine[] }[]): Wave {
  const seconds = shots.reduce((sum, shot) => sum + shot.seconds, 0);
  const wave = silence(seconds);
  let start = 0;
  for (const shot of shots) {
    const noises = effectWave(shot.prompt, Math.min(4, shot.seconds));
    for (let at = 0; at < shot.seconds; at += 4) layOver(wave, noises, start + at, 0.08);
    for (const line of shot.lines) layOver(wave, line.wave, start + line.at, 0.85);
    start += shot.seconds;
  }
  return wave;
}
