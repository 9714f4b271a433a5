import type { PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { listIn, textIn } from "./planner-call.ts";

/** What an engine films in one go, in shots and in seconds. */
export const maxShots = 6;
export const maxSeconds = 15;
export const minShotSeconds = 3;
/** Of a scene whose length nobody set. */
export const usualMaxChunks = 4;

/** The shots of each chunk in a planner's answer, as far as they can be filmed. */
export function readChunks(answer: unknown): PlannedShot[][] {
  return listIn(answer, "chunks").map((chunk) =>
    listIn(chunk, "shots").map((shot, i) => ({
      description: textIn(shot, "description") || `Shot ${i + 1}`,
      prompt: textIn(shot, "prompt"),
      duration: typeof shot.duration === "number" ? clampSeconds(shot.duration) : 5,
    })),
  );
}

function clampSeconds(seconds: number): number {
  return Math.min(maxSeconds, Math.max(minShotSeconds, Math.round(seconds)));
}

/** As many of a chunk's shots as can be filmed in one go. */
export function fitChunk(shots: readonly PlannedShot[]): PlannedShot[] {
  const fitting = shots.slice(0, maxShots).filter(({ prompt }) => prompt);
  while (secondsOf(fitting) > maxSeconds) fitting.pop();
  return fitting;
}

/** Brings a plan to the length that the user set, in place: equal chunks of equal shots, in whole seconds. Shots that
 *  would become too short are dropped from the end of their chunk. */
export function normalizeChunkDurations(chunks: PlannedChunk[], targetSeconds: number): void {
  if (chunks.length === 0 || !(targetSeconds > 0)) return;
  const shares = divide(Math.min(targetSeconds, maxSeconds * chunks.length), chunks.length);
  for (const [i, chunk] of chunks.entries()) {
    const count = Math.max(1, Math.floor(shares[i]! / minShotSeconds));
    const shots = chunk.shots.slice(0, count);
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
