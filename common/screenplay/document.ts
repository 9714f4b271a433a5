import type { IntExt } from "../production.ts";

/** A screenplay as it is stored: the editor's document as JSON, a flat list of typed blocks. */
export interface ScreenplayDocument {
  type: "doc";
  content: ScreenplayBlock[];
}

export interface ScreenplayBlock {
  type: BlockType;
  /** Only headings carry attributes. */
  attrs?: {
    /** The number an imported file gave the heading. */
    sceneNumber: number | string | null;
    /** The number that the studio gave the scene, and that all that belongs to the scene goes by. It never changes,
     *  and no other scene of the film gets it. */
    scene?: number | null;
  };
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
