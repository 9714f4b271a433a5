import type { BlockType } from "./document.ts";
import { storedBlockType, storedSceneOf } from "./stored-screenplay.ts";

/** One line of the script as the studio reads it, from the stored JSON or from the live page. */
export interface ScriptBlock {
  type: BlockType;
  text: string;
  /** Where the block starts in the editor's document. */
  pos: number;
  /** The scene it stands in, by the number that this scene keeps. 0 before the first heading, and below one that has
   *  no number yet. */
  sceneNumber: number;
}

export interface ScriptLine {
  type: BlockType;
  text: string;
  /** The number in a heading: null for a scene that has none yet. Scripts from before scenes kept their numbers say
   *  nothing. */
  scene?: number | null;
}

/** The blocks of a stored screenplay, also of one that was never normalised. */
export function scriptBlocks(screenplay: unknown): readonly ScriptBlock[] {
  if (!screenplay || typeof screenplay !== "object") return [];
  let blocks = read.get(screenplay);
  if (!blocks) {
    const lines: ScriptLine[] = [];
    collect(screenplay, lines);
    blocks = numberBlocks(lines);
    read.set(screenplay, blocks);
  }
  return blocks;
}

/** A feature film is read once for each state of its script, however many ask. */
const read = new WeakMap<object, readonly ScriptBlock[]>();

/** Gives lines in script order their place and their scene. Of two headings with one number the first has it. */
export function numberBlocks(lines: readonly ScriptLine[]): ScriptBlock[] {
  const blocks: ScriptBlock[] = [];
  const isFromBefore = !lines.some(({ scene }) => scene !== undefined);
  const numbers = new Set<number>();
  let count = 0;
  let pos = 0;
  let sceneNumber = 0;
  for (const { type, text, scene } of lines) {
    if (type === "scene_heading") {
      count += 1;
      const number = isFromBefore ? count : (scene ?? 0);
      sceneNumber = numbers.has(number) ? 0 : number;
      numbers.add(number);
    }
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
  attrs?: unknown;
}

function collect(node: StoredNode | null, lines: ScriptLine[]): void {
  if (!node || typeof node !== "object") return;
  const children: (StoredNode | null)[] = Array.isArray(node.content) ? node.content : [];
  if (node.type === "doc" || children.some((child) => Array.isArray(child?.content))) {
    for (const child of children) collect(child, lines);
  } else {
    const text = node.type === "text" ? [node] : children;
    const type = storedBlockType(node.type);
    lines.push({
      type,
      scene: type === "scene_heading" ? storedSceneOf(node.attrs) : undefined,
      text: text.map((child) => (typeof child?.text === "string" ? child.text : "")).join(""),
    });
  }
}
