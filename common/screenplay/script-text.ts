import type { ScriptBlock } from "./blocks.ts";

/** The script as plain text that reads as a screenplay, up to a place in the document when one is given. */
export function exportScriptText(blocks: ScriptBlock[], before = Number.POSITIVE_INFINITY): string {
  const lines: string[] = [];
  let speaking = false;
  for (const { type, text, pos } of blocks) {
    if (pos >= before) break;
    if (type === "scene_heading" || type === "character" || type === "transition") {
      lines.push("", text.toUpperCase());
    } else if (type === "dialogue") {
      lines.push(text);
    } else if (type === "parenthetical") {
      lines.push(`(${text.trim().replace(/^\(/, "").replace(/\)$/, "").trim()})`);
    } else {
      if (speaking) lines.push("");
      lines.push(text);
    }
    if (text.trim() !== "") speaking = type === "dialogue" || type === "parenthetical";
  }
  return lines.join("\n").trim();
}

/** What happens in a scene: its lines below the heading that starts at `headingPos`. */
export function sceneTextAfterHeading(blocks: ScriptBlock[], headingPos: number): string {
  const heading = blocks.find((block) => block.pos === headingPos);
  if (!heading) return "";
  return blocks
    .filter((block) => block.sceneNumber === heading.sceneNumber && block !== heading)
    .map((block) => block.text.trim())
    .filter(Boolean)
    .join("\n");
}
