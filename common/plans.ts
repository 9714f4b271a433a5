/** How a language model broke a scene down for the camera. Plans are kept with takes and storyboards: they stay
 *  open, and a film of last year may hold one. */

/** For an engine that films a long scene in chunks of several shots. */
export interface LongFormPlan {
  chunks: PlannedChunk[];
  /** Seconds. */
  totalDuration: number;
  /** The look of the whole scene. */
  masterPrompt: string;
  negativePrompt: string;
  sceneHeading: string;
  /** For the user; absent when there are none. */
  warnings?: string[];
  /** The look in a few words, put before every shot. */
  styleAnchor: string;
  /** Whom its prompts call "@Element1", "@Element2"…, in capitals. Plans of older takes don't say. */
  elements?: string[];
}

/** The most chunks of a scene whose length nobody set. */
export const usualMaxChunks = 4;

export interface PlannedChunk {
  /** Position in the plan, from 0. */
  chunkIndex: number;
  shots: PlannedShot[];
  /** Seconds, the sum of its shots. */
  totalDuration: number;
  /** Seconds from the start of the scene. */
  startsAt: number;
  /** The look as this chunk is told it. */
  styleReminder: string;
}

export interface PlannedShot {
  description: string;
  prompt: string;
  /** Seconds. */
  duration: number;
}

/** For an engine that films a scene as a chain of separate clips. */
export interface SegmentPlan {
  segments: PlannedSegment[];
  styleAnchor: string;
}

export interface PlannedSegment {
  /** From 1. */
  index: number;
  total: number;
  description: string;
  prompt: string;
  durationSeconds: number;
}

export interface AuditionPlan {
  masterPrompt: string;
  shots: Omit<PlannedShot, "description">[];
  /** Seconds that the plan was made for. */
  totalDuration: number;
}
