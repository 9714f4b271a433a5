import type { SceneElement } from "./scene-elements.ts";

/** How long a scene is on the screen, in seconds. */

/** The shortest and the longest that the question before a render offers. */
export const minSceneLengthSecs = 5;
export const maxSceneLengthSecs = 180;

/** The length at which that question begins, whatever a scene was given before. */
export function askedLength(seconds: number): number {
  return Math.min(maxSceneLengthSecs, Math.max(minSceneLengthSecs, seconds));
}

const shortestEstimate = 15;
const lettersALine = 60;
const linesAPage = 55;
const secondsAPage = 60;

/** The length that the film-maker chose, else what the script looks like. */
export function resolveSceneDuration(
  chosen: number | null | undefined,
  elements: readonly SceneElement[],
): number {
  return chosen && chosen > 0 ? chosen : estimateSceneDuration(elements);
}

function estimateSceneDuration(elements: readonly SceneElement[]): number {
  const lines = elements.reduce((sum, element) => sum + linesOf(element), 0);
  const seconds = Math.round((lines / linesAPage) * secondsAPage);
  return Math.min(maxSceneLengthSecs, Math.max(shortestEstimate, seconds));
}

function linesOf({ type, text }: SceneElement): number {
  const letters = text.trim().length;
  if (letters === 0) return 0;
  return Math.ceil(letters / lettersALine) + (type === "scene_heading" ? 2 : 1);
}
