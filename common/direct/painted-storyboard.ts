/** The frames of a scene as they come from the painter. */
export interface PaintedStoryboard {
  frames: StoryboardFrameResult[];
  /** The parts of the scene's plan, each with a frame. */
  chunkCount: number;
}

export interface StoryboardFrameResult {
  /** From 0. */
  index: number;
  /** Empty when the frame failed. */
  path: string;
  description: string;
  /** What happens at this moment. */
  scriptBeat: string;
  success: boolean;
  error?: string;
}

export interface StoryboardProgress {
  phase: "planning" | "describing" | "generating" | "done";
  /** How many frames are there, while they are painted; they arrive in any order. */
  frame?: number;
  total?: number;
}
