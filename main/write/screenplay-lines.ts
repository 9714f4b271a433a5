import type { ScreenplayLine } from "../../bridge/contracts/write.ts";
import { dividedText } from "../../common/cut-text.ts";
import { scriptLines } from "../../common/screenplay/import/lines.ts";
import { jsonIn } from "../services/gemini/json-answer.ts";

/** The writer model answered with something that is no script. It is worth asking once more. */
export class WriteForMeParseError extends Error {}

const screenplayLineTypes: readonly ScreenplayLine["type"][] = [
  "scene-heading",
  "general",
  "action",
  "character",
  "dialogue",
  "parenthetical",
  "transition",
  "shot",
];

const maxLineLength = 400;

/** Reads the lines out of the writer model's answer. */
export function parseScreenplayLines(answer: string, maxLines = 30): ScreenplayLine[] {
  const elements = jsonIn(answer);
  if (elements === undefined) throw new WriteForMeParseError("response is not valid JSON");
  if (!Array.isArray(elements) || elements.length === 0) {
    throw new WriteForMeParseError("response is not a non-empty array");
  }
  const lines = elements.slice(0, maxLines).flatMap(linesOf);
  if (lines.length === 0) throw new WriteForMeParseError("no usable lines in response");
  return lines;
}

/** Models put a whole speech or two paragraphs into one element. On the page each line is one by itself. */
function linesOf(element: unknown): ScreenplayLine[] {
  if (typeof element !== "object" || element === null) return [];
  const { type: wanted, text: written } = element as Record<string, unknown>;
  const words = typeof written === "object" ? "" : String(written ?? "");
  const type = screenplayLineTypes.find((known) => known === wanted) ?? "action";
  return scriptLines(words)
    .flatMap((line) => dividedText(line, maxLineLength))
    .map((text) => ({ type, text }));
}
