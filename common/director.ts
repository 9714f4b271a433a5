/** What the window and the main process tell each other about a render. */

export interface DirectorPipelineState {
  isRunning: boolean;
  phase: string;
  /** The film that is being shot, whichever is open. */
  projectPath?: string;
  sceneNumber?: number;
  sceneHeading?: string;
  segment?: number;
  totalSegments?: number;
  /** The last outcome, kept for a window that was reloaded meanwhile. */
  pendingResult?: DirectorResult;
}

export interface DirectorProgressEvent {
  phase: "planning" | "preparing" | "shooting" | "finalizing" | "done" | "error" | "warning";
  projectPath?: string;
  sceneNumber?: number;
  segment?: number;
  totalSegments?: number;
  /** With "warning". */
  message?: string;
  error?: string;
}

export interface DirectorResult {
  success: boolean;
  error?: string;
  projectPath?: string;
  /** An earlier run had ordered it. What the window knows of the present run is not about it. */
  isLateClip?: true;
  sceneNumber?: number;
  /** On failure what there is of the take, where something is. */
  videoPath?: string;
  durationSeconds?: number;
  segmentCount?: number;
  takeLabel?: string;
  isPickupShot?: boolean;
  videoModel?: string;
  /** US dollars. */
  cost?: number;
  warnings?: string[];
  [field: string]: unknown;
}

export interface TakeReadyEvent {
  projectPath?: string;
  sceneNumber: number;
  sceneHeading?: string;
}

/** The look of the film as the planners and the engines receive it. */
export interface StyleContext {
  /** Everything but "animation" counts as live action. */
  contentMode?: string;
  aspectRatio?: string;
  directingStyle?: string;
  animationStyle?: string;
  personalStyle?: string;
  filmStock?: string;
  era?: string;
  genre?: string;
  dpStyle?: string;
  styleRef1?: string;
  styleRef2?: string;
  styleRef3?: string;
  styleRef4?: string;
  /** Added before planning: the style prose expanded by the film's style bible. */
  expandedDescription?: string;
  styleRef1Path?: string;
  styleRef2Path?: string;
  styleRef3Path?: string;
  styleRef4Path?: string;
}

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
