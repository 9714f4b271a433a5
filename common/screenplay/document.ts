import type { IntExt } from "../production.ts";

/** A screenplay as it is stored: the editor's document as JSON, a flat list of typed blocks. */
export interface ScreenplayDocument {
  type: "doc";
  content: ScreenplayBlock[];
}

export interface ScreenplayBlock {
  type: BlockType;
  /** Only headings carry attributes: the number an imported file gave them. */
  attrs?: { sceneNumber: number | string | null };
  /** Absent when the block is empty. */
  content?: ScreenplayText[];
}

export interface ScreenplayText {
  type: "text";
  text: string;
  marks?: { type: "bold" | "italic" | "underline" }[];
}

export type BlockType =
  | "scene_heading"
  | "action"
  | "character"
  | "dialogue"
  | "parenthetical"
  | "transition"
  | "shot"
  | "direction"
  | "general";

/** The spelling of the editor's commands, of imports and of generated text. */
export type ElementType = Exclude<BlockType, "scene_heading"> | "scene-heading";

/** One typed element, the currency of import and of generated text. */
export interface ScriptElement {
  type: ElementType;
  text: string;
  sceneNumber?: number | string;
}

export interface SceneHeadingParts {
  intExt: IntExt;
  location: string;
  timeOfDay?: string;
}
