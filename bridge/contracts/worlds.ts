import type { Contract, FilmContract } from "./contract.ts";

/** A film's own world: a model that has learned its look from the user's pictures. */
export interface WorldContracts {
  "world-builder:pick-images": Contract<void, string[]>;
  /** Empty when nothing could be said about the picture. */
  "world-builder:auto-caption": Contract<{ imagePath: string }, string>;
  /** Answers as soon as the training is ordered. Its end is an event. */
  "world-builder:train": FilmContract<WorldTrainingRequest, { requestId: string } | { error: string }>;
  "world-builder:check-status": Contract<{ requestId: string }, WorldTrainingStatus>;
}

export interface WorldEvents {
  "world-builder:training-complete": WorldTrainingResult;
  "world-builder:training-failed": { requestId: string };
}

export interface WorldTrainingRequest {
  images: { path: string; caption: string }[];
  /** The word by which a prompt calls for the world. */
  triggerWord: string;
  /** Whether it learns a look, and not one person or thing. */
  isStyle: boolean;
  steps: number;
}

export interface WorldTrainingResult {
  /** Where the trained weights lie. */
  loraUrl: string;
  requestId: string;
  trainedAt: string;
}

export interface WorldTrainingStatus {
  /** "completed", "failed", how it stands in the queue ("in_progress"), or "unknown". */
  status: string;
  loraUrl?: string;
  /** Why it failed, or why nothing is known. */
  error?: string;
}
