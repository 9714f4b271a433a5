import type { ScriptBlock } from "./blocks.ts";

const lettersALine = 60;
const linesAPage = 55;

/** About how many pages the script fills. An empty one fills none. */
export function estimatePageCount(blocks: readonly ScriptBlock[]): number {
  return Math.ceil(blocks.reduce((lines, block) => lines + linesOf(block), 0) / linesAPage);
}

/** Where each page after the first one begins in the document. */
export function pageBreaks(blocks: readonly ScriptBlock[]): number[] {
  const breaks: number[] = [];
  let lines = 0;
  for (const block of blocks) {
    if (lines >= (breaks.length + 1) * linesAPage && block.text !== "") breaks.push(block.pos);
    lines += linesOf(block);
  }
  return breaks;
}

function linesOf({ type, text }: ScriptBlock): number {
  if (text === "") return 0;
  const lines = Math.ceil(text.length / lettersALine);
  if (type === "scene_heading") return lines + 2;
  return type === "character" || type === "dialogue" ? lines + 1 : lines;
}

/** How long a script is to be for so many seconds on the screen, in quarters of a page. A page stands for a minute. */
export function quarterPagesFor(seconds: number): number {
  return Math.max(1, Math.round((seconds / 60) * 4));
}
