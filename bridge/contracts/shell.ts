import type { AppPreferences, RememberedTexts } from "../../common/preferences.ts";
import type { MarkupConfig } from "../../common/prices.ts";
import type { ProjectSettings } from "../../common/project.ts";
import type { Result } from "../../common/result.ts";
import type { Contract, FilmContract } from "./contract.ts";

/** The open film's status, preferences, files, links, the saved sign-in and the administrator's requests. */
export interface ShellContracts {
  "project:getCurrentInfo": Contract<void, CurrentProjectInfo>;
  "project:markUnsaved": Contract<void, Result>;
  "project:close": Contract<void, Result>;
  "project:reset": Contract<void, Result>;
  "project:close-ui": Contract<void, Result>;
  "project:getRecentProjects": Contract<void, string[]>;
  "preferences:save": Contract<Partial<AppPreferences>, Result>;
  "preferences:load": Contract<void, AppPreferences>;
  "styles:save-immediately": FilmContract<ProjectSettings, Result>;
  "tutorial:get-video-path": Contract<string, Result<{ path: string }>>;
  "app:getConfig": Contract<void, KeyPresence>;
  "shell:open-url": Contract<string, void>;
  "shell:reveal-in-finder": Contract<string, void>;
  "dialog:show-save": Contract<SaveDialogRequest, { canceled: boolean; filePath?: string }>;
  /** `kept`: the file belongs to something else than the film that was named. */
  "file:delete": FilmContract<string, Result<{ kept?: true }>>;
  "image:read-file": Contract<{ imagePath: string }, Result<{ imageBase64: string; mimeType: "image/png" }>>;
  "debug:check-path": Contract<string, PathCheck>;
  "admin:get-markup-config": Contract<void, Result<{ config: MarkupConfig }>>;
  "admin:set-markup-config": Contract<Partial<MarkupConfig>, Result>;
  "admin:get-emails": Contract<void, Result & { emails: AdminMailMessage[] }>;
  "admin:send-reply": Contract<AdminReply, Result>;
  "admin:send-reminder": Contract<ReminderRequest, Result>;
  "auth:save-session": Contract<SessionTokens, Result>;
  "auth:load-session": Contract<void, Result<SessionTokens>>;
  "auth:clear-session": Contract<void, Result>;
}

export interface ShellMessages {
  /** Null when somebody signed out. */
  "auth:sync-token": string | null;
  /** Those that have changed. */
  "preferences:remember": RememberedTexts;
  "updater:check": undefined;
  "updater:install": undefined;
}

export interface ShellEvents {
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

export interface CurrentProjectInfo {
  projectPath: string | null;
  projectName: string | null;
  hasUnsavedChanges: boolean;
  /** Where the film was before its folder got another name. The window knows it from there until the next save. */
  formerPaths?: string[];
}

export interface SaveDialogRequest {
  title?: string;
  defaultPath?: string;
  filters?: { name: string; extensions: string[] }[];
}

export interface PathCheck {
  exists: boolean;
  fileSize: number | null;
  rawPath: string;
  fileUrl: string;
}

export interface SessionTokens {
  access_token: string;
  refresh_token: string;
}

export interface KeyPresence {
  hasElevenLabsKey: boolean;
  hasOpenAiKey: boolean;
  hasAnthropicKey: boolean;
  hasReplicateKey: boolean;
  hasFalKey: boolean;
  hasRunwayKey: boolean;
  hasStabilityKey: boolean;
  hasGoogleAiKey: boolean;
}

/** One message of the administrator's mailbox. */
export interface AdminMailMessage {
  uid: number;
  from: string;
  subject: string;
  /** ISO-8601 */
  date: string;
  /** The beginning of `body`, on one line. */
  preview: string;
  body: string;
}

export interface AdminReply {
  to: string;
  subject: string;
  body: string;
}

/** Reminds somebody of the invitation that `token` stands for. */
export interface ReminderRequest {
  to: string;
  name: string;
  token: string;
}
