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

/** A look of a scene's own, over that of the film. */
export interface StyleOverride {
  styleText?: string;
  styleRef1?: string;
  styleRef2?: string;
}
