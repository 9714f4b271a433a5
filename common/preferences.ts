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
