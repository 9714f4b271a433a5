/** One spoken line of a scene, in script order. */
export interface DialogueLine {
  /** In capitals, without "(V.O.)" and its like. */
  characterName: string;
  text: string;
  orderIndex: number;
  /** Position of the dialogue's block in the scene. */
  blockIndex?: number;
  isVoiceOver?: boolean;
}

/** What one character says in a scene, and the voice that says it. */
export interface CharacterDialogue {
  characterName: string;
  voiceId?: string | null;
  lines: DialogueLine[];
}

/** A scene's dialogue as one sound. */
export interface DialogueAudioResult {
  success: boolean;
  /** Empty on failure. */
  mixedAudioPath: string;
  /** "<character>_<place in the spoken order>" to the file of that line. */
  perCharacterPaths: Record<string, string>;
  error?: string;
}
