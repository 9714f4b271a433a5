import type { ScriptBlockRef } from "../../../common/direct/request.ts";
import { quotedLine } from "../../../common/spoken-lines.ts";

/** What stands in the script after one block and before another. */
export function between<Cue extends { blockIndex: number }>(
  cues: readonly Cue[],
  after = Number.NEGATIVE_INFINITY,
  before = Number.POSITIVE_INFINITY,
): Cue[] {
  return cues.filter(({ blockIndex }) => blockIndex > after && blockIndex < before);
}

export function directionRows(directions: readonly ScriptBlockRef[], shot: string): string[] {
  return directions.map(({ text }) => `  [DIRECTION for ${shot}]: ${quotedLine(text)}`);
}

export function shotRow(shot: ScriptBlockRef, number: number): string {
  return `SHOT ${number}: ${quotedLine(shot.text)}`;
}

/** The user's own shot list. */
export function numbered(entries: readonly string[]): string {
  return entries.map((entry, i) => `${i + 1}. ${entry}`).join("\n");
}
