import type { Contract } from "./contract.ts";

/** The Assistant Director: its chat, its scripts and what it marked in ours. */
export interface AssistantContracts {
  "screenplay:load-marks": Contract<void, { markedTexts: string[] }>;
}

/** Nothing is told yet. */
export type AssistantEvents = Record<never, never>;

/** A piece of streamed text; the closing one has `done` true, and `error` when the stream failed. */
export interface StreamChunkEvent {
  text?: string;
  done: boolean;
  aborted?: true;
  inputTokens?: number;
  outputTokens?: number;
  error?: string;
}
