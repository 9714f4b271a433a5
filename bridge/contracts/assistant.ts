import type { Failure, Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";

/** The Assistant Director: its chat, its scripts and what it marked in ours. */
export interface AssistantContracts {
  "screenplay:optimize": Contract<{ scriptText: string }, { optimized: string }>;
  "screenplay:optimize-stream": Contract<{ scriptText: string }, StreamAnswer & { aborted?: true }>;
  "screenplay:optimize-abort": Contract<void, { success: true }>;
  "screenplay:save-marks": FilmContract<{ markedTexts: string[] }, Result>;
  "screenplay:load-marks": Contract<void, { markedTexts: string[] }>;
  "ad:chat": Contract<AdChatRequest, StreamAnswer & { inputTokens?: number; outputTokens?: number }>;
  "ad:write-script": Contract<AdScriptRequest, StreamAnswer>;
  "ad:append-script": Contract<AdScriptRequest, StreamAnswer>;
  "ad:create-snapshot": Contract<void, { success: boolean; filename: string | null }>;
  "ad:extract-file": Contract<AdExtractFileRequest, ExtractedFile | Failure>;
}

export interface AssistantEvents {
  "screenplay:optimize-chunk": StreamChunkEvent;
  "ad:stream-chunk": StreamChunkEvent;
  "ad:script-chunk": StreamChunkEvent;
  "ad:append-chunk": StreamChunkEvent;
}

/** A stream that failed answers with the error alone. */
export type StreamAnswer = { success?: true; error?: string };

/** A piece of streamed text; the closing one has `done` true, and `error` when the stream failed. */
export interface StreamChunkEvent {
  text?: string;
  done: boolean;
  aborted?: true;
  /** The model had no room for the rest. */
  truncated?: true;
  inputTokens?: number;
  outputTokens?: number;
  error?: string;
}

export interface AdChatRequest {
  /** Oldest first. */
  messages: { role: string; content: string }[];
  userMessage: string;
  liveScreenplayText?: string;
  /** What a file says that was dropped into the chat. */
  attachmentText?: string;
  attachmentName?: string;
  costBreakdownText?: string;
}

export interface AdScriptRequest {
  description?: string;
  existingScript?: string;
}

export interface AdExtractFileRequest {
  name: string;
  base64: string;
  mimeType?: string;
}

/** A text that is too long for a chat lies in the film instead. */
export type ExtractedFile =
  | { success: true; text: string }
  | { success: true; text: null; truncated: true; charCount: number; savedPath: string | null };
