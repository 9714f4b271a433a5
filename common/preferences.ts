import type { ProjectRecord } from "./project.ts";

/** `prefs.json`; keys that others merge in are kept. */
export interface AppPreferences {
  lastProjectPath?: string;
  /** Most recent first, at most five. */
  recentProjects?: string[];
  savedCreatePrompts?: unknown[];
  /** What was made without naming a film for it. */
  unnamedFilm?: ProjectRecord | null;
  [key: string]: unknown;
}

/** What the window remembers between its visits, by keys of its own. */
export type RememberedTexts = Record<string, RememberedText>;

export interface RememberedText {
  /** Null once it was forgotten. */
  text: string | null;
  /** Counts the changes. */
  version: number;
}
