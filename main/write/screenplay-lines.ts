import type { ScreenplayLine } from "../../bridge/contracts/write.ts";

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

/** Reads the lines out of the writer model's answer, which often stands in a code fence. */
export function parseScreenplayLines(answer: string, maxLines = 30): ScreenplayLine[] {
  const elements = parsed(answer.replace(/```(?:json)?\n?/g, "").trim());
  if (!Array.isArray(elements) || elements.length === 0) {
    throw new WriteForMeParseError("response is not a non-empty array");
  }
  const lines = elements.slice(0, maxLines).flatMap(lineOf);
  if (lines.length === 0) throw new WriteForMeParseError("no usable lines in response");
  return lines;
}

function lineOf(element: unknown): ScreenplayLine | [] {
  if (typeof element !== "object" || element === null) return [];
  const { type, text: written } = element as Record<string, unknown>;
  const text = typeof written === "object" ? "" : String(written ?? "");
  const words = text.trim().slice(0, maxLineLength);
  if (words === "") return [];
  return { type: screenplayLineTypes.find((known) => known === type) ?? "action", text: words };
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    throw new WriteForMeParseError("response is not valid JSON");
  }
}
