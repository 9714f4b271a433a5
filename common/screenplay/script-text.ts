import type { ScriptBlock } from "./blocks.ts";
import { isCue } from "./import/fountain.ts";

/** The script as plain text that reads as a screenplay, up to a place in the document when one is given. */
export function exportScriptText(blocks: readonly ScriptBlock[], before = Number.POSITIVE_INFINITY): string {
  const lines: string[] = [];
  let speaking = false;
  let readsAsCue = false;
  for (const { type, text, pos } of blocks) {
    if (pos >= before) break;
    if (type === "scene_heading" || type === "character" || type === "transition") {
      lines.push("", text.toUpperCase());
      readsAsCue = false;
    } else if (type === "dialogue") {
      lines.push(text);
    } else if (type === "parenthetical") {
      lines.push(`(${withoutBrackets(text)})`);
    } else {
      if (speaking || readsAsCue) lines.push("");
      // Below a blank line, "CLOSE ON THE DOOR" would else speak the next one.
      readsAsCue = !lines.at(-1) && isCue(text);
      lines.push(text);
    }
    if (text.trim() !== "") speaking = type === "dialogue" || type === "parenthetical";
  }
  return lines.join("\n").trim();
}

/** The words of a parenthetical. Some scripts store it with its brackets, others without. */
export function withoutBrackets(parenthetical: string): string {
  return parenthetical
    .trim()
    .replace(/^[(（]/, "")
    .replace(/[)）]$/, "")
    .trim();
}

/** What happens in a scene: its lines below the heading that starts at `headingPos`. */
export function sceneTextAfterHeading(blocks: readonly ScriptBlock[], headingPos: number): string {
  const heading = blocks.findIndex((block) => block.pos === headingPos);
  if (heading < 0) return "";
  const next = blocks.findIndex(({ type }, index) => type === "scene_heading" && index > heading);
  return blocks
    .slice(heading + 1, next < 0 ? undefined : next)
    .map((block) => block.text.trim())
    .filter(Boolean)
    .join("\n");
}
