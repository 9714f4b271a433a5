import fs from "node:fs";
import path from "node:path";
import type { AppPreferences } from "../../common/preferences.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { isDamaged } from "./current-document.ts";
import { readJsonSafe, setAsideDamaged, writeJsonAtomic } from "./json-file.ts";

const recentProjectsKept = 5;

export function prefsFilePath(studio: Studio): string {
  const file = path.join(studio.folders.data, "prefs.json");
  // Some people keep their settings elsewhere, behind a link.
  return fs.existsSync(file) ? fs.realpathSync(file) : file;
}

/** Empty when there is no file or it cannot be read. */
export function readPreferences(studio: Studio): AppPreferences {
  try {
    const preferences = readJsonSafe<AppPreferences | null>(prefsFilePath(studio), null);
    return preferences && typeof preferences === "object" ? preferences : {};
  } catch {
    return {};
  }
}

/** Lays the given keys over the stored ones. A damaged file is set aside, and a new one begins. */
export function mergePreferences(studio: Studio, changes: AppPreferences): void {
  const file = prefsFilePath(studio);
  if (isDamaged(file)) setAsideDamaged(file);
  fs.mkdirSync(studio.folders.data, { recursive: true });
  writeJsonAtomic(file, { ...readJsonSafe(file, {}), ...changes });
}

export function readRecentProjects(studio: Studio): string[] {
  const { recentProjects } = readPreferences(studio);
  return Array.isArray(recentProjects) ? recentProjects : [];
}

export function readLastProjectPath(studio: Studio): string | null {
  return readPreferences(studio).lastProjectPath || null;
}

let recentProjectsChanged: (projects: string[]) => void = () => {};

/** The application menu lists the recent films and is built again whenever they change. */
export function onRecentProjectsChanged(listener: (projects: string[]) => void): void {
  recentProjectsChanged = listener;
}

/** Puts a film first among the recent ones. A failure changes nothing and stops nobody. */
export function rememberRecentProject(studio: Studio, projectPath: string): void {
  try {
    const known = readRecentProjects(studio);
    // Every save comes here; mostly the film is first already.
    if (known[0] === projectPath && readLastProjectPath(studio) === projectPath) return;
    // Also without the names that it had before.
    const others = known.filter((recent) => currentFilm(studio, recent) !== projectPath);
    const recentProjects = [projectPath, ...others].slice(0, recentProjectsKept);
    mergePreferences(studio, { lastProjectPath: projectPath, recentProjects });
    recentProjectsChanged(recentProjects);
  } catch {}
}
