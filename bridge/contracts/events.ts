import type { DirectorProgressEvent, DirectorResult, TakeReadyEvent } from "../../common/director.ts";

/** What each pushed event carries. Events that are not listed carry `unknown` until their area types them. */
export interface EventContracts {
  "director:progress": DirectorProgressEvent;
  "director:pipeline-complete": DirectorResult;
  "render:take-ready": TakeReadyEvent;
  "scene:anchor-saved": { sceneKey: string; anchorPath: string };
  "snapshot:restored": { timestamp?: number; trigger?: string };
  "auth:deep-link": { url: string };
  "menu:openRecentProject": string;
  "menu:tutorial": string;
  "menu:challenge": string;
  "updater:update-available": UpdateInfo;
  "updater:update-downloaded": UpdateInfo;
}

export interface UpdateInfo {
  version: string;
  notes: readonly string[];
}

/** A piece of streamed text; the closing one has `done` true, and `error` when the stream failed. */
export interface StreamChunkEvent {
  text?: string;
  done: boolean;
  aborted?: true;
  inputTokens?: number;
  outputTokens?: number;
  error?: string;
}
