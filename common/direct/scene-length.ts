import type { BlockType } from "../screenplay/document.ts";
import { secondsToSay } from "../spoken-lines.ts";
import { sum } from "../sum.ts";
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
/** A shot in which a few words are said. */
const shortestLine = 3;
const momentAround = 1;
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

/** "a 15-second clip", "an 18-second clip". */
export function clipOf(seconds: number): string {
  return `${/^(?:8|11$|18$)/.test(String(seconds)) ? "an" : "a"} ${seconds}-second clip`;
}

/** By its lines on the page. Long speeches take longer to say than to print. */
function estimateSceneDuration(elements: readonly SceneElement[]): number {
  const { speech = [], others = [] } = Object.groupBy(elements, ({ type }) =>
    partsOfSpeech.has(type) ? "speech" : "others",
  );
  const spoken = speech
    .filter(({ type }) => type === "dialogue")
    .map(({ text }) => Math.max(shortestLine, secondsToSay(text) + momentAround));
  const seconds = secondsOnPage(others) + Math.max(secondsOnPage(speech), sum(spoken));
  return Math.min(maxSceneLengthSecs, Math.max(shortestEstimate, Math.round(seconds)));
}

const partsOfSpeech: ReadonlySet<BlockType> = new Set(["character", "parenthetical", "dialogue"]);

function secondsOnPage(elements: readonly SceneElement[]): number {
  return (sum(elements.map(linesOf)) / linesAPage) * secondsAPage;
}

function linesOf({ type, text }: SceneElement): number {
  const letters = text.trim().length;
  if (letters === 0) return 0;
  return Math.ceil(letters / lettersALine) + (type === "scene_heading" ? 2 : 1);
}
