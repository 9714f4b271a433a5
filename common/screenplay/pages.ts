import type { ScriptBlock } from "./blocks.ts";

const lettersALine = 60;
const linesAPage = 55;

/** About how many pages the script fills. An empty one fills none. */
export function estimatePageCount(blocks: ScriptBlock[]): number {
  return Math.ceil(countLines(blocks) / linesAPage);
}

/** The page, from 1, on which the block at a place in the document begins. */
export function pageAt(blocks: ScriptBlock[], pos: number): number {
  return Math.floor(countLines(blocks.filter((block) => block.pos < pos)) / linesAPage) + 1;
}

function countLines(blocks: ScriptBlock[]): number {
  let lines = 0;
  for (const { type, text } of blocks) {
    if (text === "") continue;
    lines += Math.ceil(text.length / lettersALine);
    if (type === "scene_heading") lines += 2;
    if (type === "character" || type === "dialogue") lines += 1;
  }
  return lines;
}
