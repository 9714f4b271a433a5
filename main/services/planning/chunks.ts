import type { PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { cuesIn, withPlainCues } from "../../../common/spoken-lines.ts";
import { sum } from "../../../common/sum.ts";
import { asSentence } from "../../../common/words.ts";
import { listIn, numberIn, textIn } from "../gemini/json-answer.ts";
import { facesIn } from "../kling/elements.ts";
import { maxSeconds, maxShots, minShotSeconds } from "../kling/limits.ts";
import { handOut, secondsForWords } from "../kling/shot-lengths.ts";

/** The shots of each chunk in a planner's answer, as far as they can be filmed. */
export function readChunks(answer: unknown): PlannedShot[][] {
  return listIn(answer, "chunks").map((chunk) =>
    listIn(chunk, "shots").map((shot, i) => ({
      description: textIn(shot, "description") || `Shot ${i + 1}`,
      prompt: withPlainCues(textIn(shot, "prompt")),
      duration: clampSeconds(numberIn(shot, "duration") ?? 5),
    })),
  );
}

function clampSeconds(seconds: number): number {
  return Math.min(maxSeconds, Math.max(minShotSeconds, Math.round(seconds)));
}

/** As many chunks as the scene may have. What is spoken in the others is spoken in the last of these. Of a plan whose lengths
 *  are still to be set, `mostSeconds` leaves out no shot. */
export function fitChunks(planned: PlannedShot[][], most: number, mostSeconds?: number): PlannedShot[][] {
  const speaking = planned
    .slice(most)
    .flat()
    .filter(({ prompt }) => cuesIn(prompt).length > 0);
  return planned
    .slice(0, most)
    .map((shots, i) => fitChunk(i === most - 1 ? [...shots, ...speaking] : shots, mostSeconds))
    .filter((shots) => shots.length > 0);
}

/** Divides the longest chunks until there are enough for the length of the scene, as far as they have several shots: a
 *  planner that gives too few would make the scene shorter than it was ordered. */
export function divideChunks(chunks: PlannedShot[][], least: number): PlannedShot[][] {
  const divided = [...chunks];
  while (divided.length < least) {
    const lengths = divided.map((shots) => (shots.length > 1 ? secondsOf(shots) : 0));
    const longest = lengths.indexOf(Math.max(...lengths));
    const shots = divided[longest];
    if (!shots || shots.length < 2) break;
    const half = Math.ceil(shots.length / 2);
    divided.splice(longest, 1, shots.slice(0, half), shots.slice(half));
  }
  return divided;
}

/** As many of a chunk's shots as can be filmed in one go. */
export function fitChunk(shots: readonly PlannedShot[], mostSeconds = maxSeconds): PlannedShot[] {
  let fitting = shots.filter(({ prompt }) => prompt);
  while (fitting.length > maxShots || secondsOf(fitting) > mostSeconds) fitting = withOneLess(fitting);
  return fitting;
}

/** Tells the last shot in which nobody speaks in the one ahead of it. Where everybody does, the two neighbours with the
 *  least to say share one. */
function withOneLess(shots: PlannedShot[]): PlannedShot[] {
  const spoken = shots.map(({ prompt }) => cuesIn(prompt).join(" "));
  const silent = spoken.lastIndexOf("");
  if (silent >= 0) {
    const action = actionOf(shots[silent]!);
    const others = shots.toSpliced(silent, 1);
    const shot = others[Math.max(0, silent - 1)]!;
    const told = silent > 0 ? [shot.prompt, action] : [action, shot.prompt];
    return others.with(others.indexOf(shot), { ...shot, prompt: told.filter(Boolean).join(" ") });
  }
  const together = spoken.slice(1).map((lines, i) => spoken[i]!.length + lines.length);
  const first = together.indexOf(Math.min(...together));
  const [shot, next] = shots.slice(first, first + 2) as [PlannedShot, PlannedShot];
  // Whoever speaks now must be seen here, or the words come from another face.
  const faces = facesIn(next.prompt).filter((face) => !facesIn(shot.prompt).includes(face));
  const joining = faces.length > 0 && `With ${faces.join(" and ")} in the shot.`;
  const prompt = [shot.prompt, joining, actionOf(next), spoken[first + 1]].filter(Boolean).join(" ");
  return shots.toSpliced(first, 2, { ...shot, prompt });
}

/** What happens in a shot, in one sentence. */
function actionOf({ description }: PlannedShot): string {
  return description && asSentence(description);
}

/** Brings a plan to the length that the user set, in place and in whole seconds. Chunks are equally long, unless the words
 *  in one take longer: a long speech may take more than one clip. Shots that would become too short are left out. */
export function normalizeChunkDurations(chunks: PlannedChunk[], targetSeconds: number): void {
  if (chunks.length === 0 || !(targetSeconds > 0)) return;
  const spoken = chunks.map(({ shots }) => sum(shots.map(secondsForWords)));
  const seconds = Math.min(targetSeconds, sum(spoken.map((words) => Math.max(words, maxSeconds))));
  const shares = handOut(seconds, spoken);
  for (const [i, chunk] of chunks.entries()) {
    const count = Math.max(1, Math.floor(shares[i]! / minShotSeconds));
    let { shots } = chunk;
    while (shots.length > count) shots = withOneLess(shots);
    const planned = shots.map(({ duration }) => duration);
    const lengths = handOut(shares[i]!, shots.map(secondsForWords), planned);
    chunk.shots = shots.map((shot, j) => ({ ...shot, duration: lengths[j]! }));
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

function secondsOf(shots: readonly PlannedShot[]): number {
  return sum(shots.map(({ duration }) => duration));
}
