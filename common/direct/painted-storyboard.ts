import { usualMaxChunks } from "../plans.ts";

/** The frames of a scene as they come from the painter. */
export interface PaintedStoryboard {
  frames: StoryboardFrameResult[];
  /** The parts of the scene's plan, each with a frame. */
  chunkCount: number;
}

/** As many frames as a script is worth, whatever the parts of its plan: up to eight. */
export function framesOfScript(text = ""): number {
  const words = text.match(/\S+/g)?.length ?? 0;
  return Math.min(8, Math.ceil(words / 40));
}

/** The most frames that the storyboard of a scene may get. */
export function mostFrames(text: string): number {
  return Math.max(usualMaxChunks, framesOfScript(text));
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
