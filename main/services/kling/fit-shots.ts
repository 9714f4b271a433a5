import { facesIn, maxKlingElements } from "./elements.ts";
import { maxSecondsOn, maxShots, minShotSeconds, takesFaces } from "./limits.ts";
import type { FittedShot, KlingModel } from "./requests.ts";
import { withRoomForLines } from "./shot-prompt.ts";

export interface Shot {
  prompt: string;
  /** Seconds; some planners write them as text. */
  duration: number | string;
}

/** Leaves out the last shots until the rest fits into one clip. */
export function fitIntoClip(shots: Shot[], model?: KlingModel): FittedShot[] {
  if (shots.length > maxShots) {
    console.warn(`[kling] generateMultiShot: ${shots.length} shots → truncated to ${maxShots}`);
  }
  const fitted = shots.slice(0, maxShots);
  while (!fitTogether(fitted, model)) fitted.pop();
  if (fitted.length < shots.length) {
    console.warn(
      `[kling] Duration fit: ${shots.length} shots → ${fitted.length} shots, ${secondsOf(fitted, model)}s total`,
    );
  }
  return fitted.map((shot) => ({ prompt: shot.prompt, seconds: secondsOf([shot], model) }));
}

/** Spreads shots over as many clips as it takes to film all of them, with everything that is said and every face. Clips
 *  are paid for by the second, so several cost no more than one. */
export function spreadOverClips<Of extends Shot>(shots: Of[], model?: KlingModel): Of[][] {
  const clips: Of[][] = [];
  for (const shot of shots.flatMap((shot) => withRoomForLines(shot, maxSecondsOn(model)))) {
    const clip = clips.at(-1);
    const together = [...(clip ?? []), shot];
    if (clip && fitTogether(together, model) && facesFit(together, model)) clip.push(shot);
    else clips.push([shot]);
  }
  return clips;
}

function facesFit(shots: Shot[], model?: KlingModel): boolean {
  const faces = new Set(shots.flatMap(({ prompt }) => facesIn(prompt)));
  return !takesFaces(model) || faces.size <= maxKlingElements;
}

function fitTogether(shots: Shot[], model?: KlingModel): boolean {
  return shots.length <= maxShots && secondsOf(shots, model) <= maxSecondsOn(model);
}

/** Counted as they will be ordered. */
export function secondsOf(shots: Shot[], model?: KlingModel): number {
  const seconds = shots.map(({ duration }) =>
    Math.min(maxSecondsOn(model), Math.max(minShotSeconds, Math.round(Number(duration) || 5))),
  );
  return seconds.reduce((sum, length) => sum + length, 0);
}
