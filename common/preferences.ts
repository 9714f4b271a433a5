/** `prefs.json`; keys that others merge in are kept. */
export interface AppPreferences {
  lastProjectPath?: string;
  /** Most recent first, at most five. */
  recentProjects?: string[];
  savedCreatePrompts?: unknown[];
  [key: string]: unknown;
}
