import type { BlockType } from "./document.ts";
import { storedBlockType } from "./stored-screenplay.ts";

/** One line of the script as the studio reads it, from the stored JSON or from the live page. */
export interface ScriptBlock {
  type: BlockType;
  text: string;
  /** Where the block starts in the editor's document. */
  pos: number;
  /** The scene it stands in: headings are numbered 1 to n in script order. 0 before the first heading. */
  sceneNumber: number;
}

/** The blocks of a stored screenplay, also of one that was never normalised. */
export function scriptBlocks(screenplay: unknown): ScriptBlock[] {
  const lines: { type: BlockType; text: string }[] = [];
  collect(screenplay as StoredNode | null, lines);
  return numberBlocks(lines);
}

/** Gives lines in script order their place and their scene. */
export function numberBlocks(lines: Iterable<{ type: BlockType; text: string }>): ScriptBlock[] {
  const blocks: ScriptBlock[] = [];
  let pos = 0;
  let sceneNumber = 0;
  for (const { type, text } of lines) {
    if (type === "scene_heading") sceneNumber += 1;
    blocks.push({ type, text, pos, sceneNumber });
    // The editor counts the start and the end of a block as one place each.
    pos += text.length + 2;
  }
  return blocks;
}

interface StoredNode {
  type?: unknown;
  text?: unknown;
  content?: unknown;
}

function collect(node: StoredNode | null, lines: { type: BlockType; text: string }[]): void {
  if (!node || typeof node !== "object") return;
  const children: (StoredNode | null)[] = Array.isArray(node.content) ? node.content : [];
  if (node.type === "doc" || children.some((child) => Array.isArray(child?.content))) {
    for (const child of children) collect(child, lines);
  } else {
    const text = node.type === "text" ? [node] : children;
    lines.push({
      type: storedBlockType(node.type),
      text: text.map((child) => (typeof child?.text === "string" ? child.text : "")).join(""),
    });
  }
}
