import type { PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { cuesIn, withPlainCues } from "../../../common/spoken-lines.ts";
import { maxSeconds, maxShots, minShotSeconds } from "../kling/limits.ts";
import { listIn, textIn } from "./planner-call.ts";

/** Of a scene whose length nobody set. */
export const usualMaxChunks = 4;

/** The shots of each chunk in a planner's answer, as far as they can be filmed. */
export function readChunks(answer: unknown): PlannedShot[][] {
  return listIn(answer, "chunks").map((chunk) =>
    listIn(chunk, "shots").map((shot, i) => ({
      description: textIn(shot, "description") || `Shot ${i + 1}`,
      prompt: withPlainCues(textIn(shot, "prompt")),
      duration: typeof shot.duration === "number" ? clampSeconds(shot.duration) : 5,
    })),
  );
}

function clampSeconds(seconds: number): number {
  return Math.min(maxSeconds, Math.max(minShotSeconds, Math.round(seconds)));
}

/** As many chunks as the scene may have. What is spoken in the others is spoken in the last of these. */
export function fitChunks(planned: PlannedShot[][], most: number): PlannedShot[][] {
  const speaking = planned
    .slice(most)
    .flat()
    .filter(({ prompt }) => cuesIn(prompt).length > 0);
  return planned
    .slice(0, most)
    .map((shots, i) => fitChunk(i === most - 1 ? [...shots, ...speaking] : shots))
    .filter((shots) => shots.length > 0);
}

/** As many of a chunk's shots as can be filmed in one go. */
export function fitChunk(shots: readonly PlannedShot[]): PlannedShot[] {
  let fitting = shots.filter(({ prompt }) => prompt);
  while (fitting.length > maxShots || secondsOf(fitting) > maxSeconds) fitting = withOneLess(fitting);
  return fitting;
}

/** Leaves out the last shot in which nobody speaks. Where everybody does, the two neighbours with the least to say
 *  share one. */
function withOneLess(shots: PlannedShot[]): PlannedShot[] {
  const spoken = shots.map(({ prompt }) => cuesIn(prompt).join(" "));
  const silent = spoken.lastIndexOf("");
  if (silent >= 0) return shots.toSpliced(silent, 1);
  const together = spoken.slice(1).map((lines, i) => spoken[i]!.length + lines.length);
  const first = together.indexOf(Math.min(...together));
  const [shot, next] = shots.slice(first, first + 2) as [PlannedShot, PlannedShot];
  // Whoever speaks now must be seen here, or the words come from another face.
  const faces = [...new Set(next.prompt.match(/@Element\d+/g))].filter((face) => !hasFace(shot.prompt, face));
  const joining = faces.length > 0 && `With ${faces.join(" and ")} in the shot.`;
  const prompt = [shot.prompt, joining, spoken[first + 1]].filter(Boolean).join(" ");
  return shots.toSpliced(first, 2, { ...shot, prompt });
}

function hasFace(prompt: string, face: string): boolean {
  return new RegExp(`${face}(?!\\d)`).test(prompt);
}

/** Brings a plan to the length that the user set, in place: equal chunks of equal shots, in whole seconds. Shots that
 *  would become too short are left out. */
export function normalizeChunkDurations(chunks: PlannedChunk[], targetSeconds: number): void {
  if (chunks.length === 0 || !(targetSeconds > 0)) return;
  const shares = divide(Math.min(targetSeconds, maxSeconds * chunks.length), chunks.length);
  for (const [i, chunk] of chunks.entries()) {
    const count = Math.max(1, Math.floor(shares[i]! / minShotSeconds));
    let { shots } = chunk;
    while (shots.length > count) shots = withOneLess(shots);
    const seconds = divide(shares[i]!, shots.length);
    chunk.shots = shots.map((shot, j) => ({ ...shot, duration: seconds[j]! }));
  }
  setTimes(chunks);
}

/** Tells each chunk how long it lasts and when it starts. */
export function setTimes(chunks: PlannedChunk[]): void {
  let startsAt = 0;
  for (const chunk of chunks) {
    chunk.startsAt = startsAt;
    chunk.totalDuration = secondsOf(chunk.shots);
    startsAt += chunk.totalDuration;
  }
}

export function secondsOf(shots: readonly PlannedShot[]): number {
  return shots.reduce((sum, { duration }) => sum + duration, 0);
}

/** Whole seconds for each part; the first parts get what is left over. */
function divide(seconds: number, parts: number): number[] {
  return Array.from({ length: parts }, (_, i) => Math.floor(seconds / parts) + (i < seconds % parts ? 1 : 0));
}
