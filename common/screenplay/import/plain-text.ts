import type { ScriptElement } from "../document.ts";
import { partHeading } from "../headings.ts";
import { isInCapitals } from "../line-kinds.ts";
import { isCue as isCueBelowBlank, parseFountain } from "./fountain.ts";
import { scriptLines } from "./lines.ts";

const heading = /^(?:INT|EXT|INT\.?\/EXT|EXT\.?\/INT|I\.?\/E)[.\s]/i;

/** Reads a script as word processors save it. Mostly its blank lines mean nothing; where they part the speeches, it is laid
 *  out like a screenplay. */
export function parsePlainText(text: string): ScriptElement[] {
  const lines = scriptLines(text);
  if (partsSpeeches(lines)) return parseFountain(text);
  const elements: ScriptElement[] = [];
  let scene = 1;
  for (const line of lines) {
    if (line === "") continue;
    const { text, number } = partHeading(line);
    if (heading.test(text)) {
      elements.push({ type: "scene-heading", text: text.toUpperCase(), sceneNumber: number ?? scene });
      scene += 1;
    } else if (isCue(line)) {
      elements.push({ type: "character", text: line });
    } else if (line.startsWith("(") && line.endsWith(")")) {
      elements.push({ type: "parenthetical", text: line });
    } else if (isSpeaking(elements)) {
      elements.push({ type: "dialogue", text: line });
    } else {
      elements.push({ type: "action", text: line });
    }
  }
  return elements;
}

function partsSpeeches(lines: string[]): boolean {
  // Above the first line there is nothing to go by.
  const cues = [...lines.keys()]
    .slice(1)
    .filter((index) => isCueBelowBlank(lines[index]!) && !lines[index]!.startsWith("(") && lines[index + 1]);
  const belowBlank = cues.filter((index) => lines[index - 1] === "");
  return belowBlank.length > cues.length / 2;
}

/** After a cue, and after a note on the delivery at the beginning of a speech or inside it. */
function isSpeaking(elements: ScriptElement[]): boolean {
  const last = elements.at(-1)?.type;
  if (last !== "parenthetical") return last === "character";
  const before = elements.at(-2)?.type;
  return before === "character" || before === "dialogue";
}

/** Without blank lines to go by, only capitals tell a name from "1999" or "....". */
function isCue(line: string): boolean {
  return isInCapitals(line) && line.length < 40 && /\p{Lu}/u.test(line) && !line.endsWith("TO:");
}
