import type { StyleContext } from "./direct/request.ts";

/** The look of a film as pictures are painted in it. What isn't set is absent. */
export interface ProductionLook {
  /** Names the folders of the cast's headshots in this look. */
  styleName?: string;
  /** Everything but "animation" counts as live action. */
  styleMode?: string;
  /** The look in a few words. */
  styleDescription: string;
  /** The style bible: the same look as technique that a model can follow. */
  expandedDescription?: string;
  genre?: string;
  directingStyle?: string;
  dpStyle?: string;
  filmStock?: string;
  era?: string;
  customDescription?: string;
  /** Pictures that show the look. */
  styleRef1Path?: string;
  styleRef2Path?: string;
  styleRef3Path?: string;
  styleRef4Path?: string;
}

export const referenceFields = ["styleRef1Path", "styleRef2Path", "styleRef3Path", "styleRef4Path"] as const;

export function referencesOf(look: ProductionLook): string[] {
  return referenceFields.flatMap((field) => look[field] || []);
}

/** A look of a scene's own, over that of the film. */
export interface StyleOverride {
  styleText?: string;
  styleRef1?: string;
  styleRef2?: string;
  /** The look that the scene would be filmed in now. Its pictures are known again by it. */
  look?: StyleContext;
}

/** An actor who is to appear in the film's look. */
export interface ConversionActor {
  id?: string | null;
  name: string;
  headshotPath?: string | null;
  physicalDescription?: string;
}

/** A look together with what its bible was written from, where that is known. */
export interface ConversionLook extends ProductionLook {
  styleProse?: string;
  bibleHash?: string;
  /** For the pictures, where no other aspect is asked for. */
  targetAspectRatio?: string;
}

export type ConversionResult =
  | { actorSlug: string; originalPath: string; styledPath: string; success: true }
  | {
      actorSlug: string;
      actorName: string;
      originalPath: string;
      styledPath: "";
      success: false;
      error: string;
    };
