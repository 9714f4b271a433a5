import type { ScriptElement } from "../document.ts";
import { scriptLines } from "./lines.ts";

const heading = /^(?:(?:INT|EXT|INT\.?\/EXT|I\.?\/E)[.\s]|INTERIOR|EXTERIOR)/i;
export const transitionPattern = /^(?:[A-Z\s]*TO:|FADE IN:|FADE OUT\.)$/;

/** Reads Fountain, and any text that is laid out like a screenplay. Forced elements, notes and emphasis are
 *  taken as they are written. */
export function parseFountain(text: string): ScriptElement[] {
  const elements: ScriptElement[] = [];
  const lines = scriptLines(text);
  let scene = 1;
  for (const [index, line] of lines.entries()) {
    if (line === "") continue;
    const afterBlank = !lines[index - 1];
    const beforeBlank = !lines[index + 1];
    const last = elements.at(-1)?.type;
    if (heading.test(line)) {
      elements.push({ type: "scene-heading", text: line, sceneNumber: scene++ });
    } else if (transitionPattern.test(line)) {
      elements.push({ type: "transition", text: line });
    } else if (afterBlank && !beforeBlank && isCue(line)) {
      elements.push({ type: "character", text: line });
    } else if (line.startsWith("(") && line.endsWith(")")) {
      elements.push({ type: "parenthetical", text: line.slice(1, -1).trim() });
    } else if (last === "character" || (!afterBlank && (last === "dialogue" || last === "parenthetical"))) {
      elements.push({ type: "dialogue", text: line });
    } else {
      elements.push({ type: "action", text: line });
    }
  }
  return elements;
}

/** Any letter will do: names in scripts without capitals speak too. */
function isCue(line: string): boolean {
  return line === line.toUpperCase() && line.length < 40 && /\p{L}/u.test(line) && !/^[A-Z\s]+TO:/.test(line);
}
