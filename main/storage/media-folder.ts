import fs from "node:fs";
import path from "node:path";
import type { Folders, Studio } from "../studio.ts";

/** Where a film's generated media lie: beside the films, under the film's name. Creates nothing.
 *  `.qvtr` is removed in any letter case here, although a film's name and title only lose a lower-case one. */
export function projectMediaRoot(folders: Folders, projectPath: string): string {
  return path.join(folders.films, path.basename(projectPath).replace(/\.qvtr$/i, ""));
}

/** A folder among the open film's media, created when missing. */
export function projectMediaFolder(studio: Studio, ...parts: string[]): string {
  const root = studio.project.path
    ? projectMediaRoot(studio.folders, studio.project.path)
    : path.join(studio.folders.films, "Unsaved Project");
  const folder = path.join(root, ...parts);
  fs.mkdirSync(folder, { recursive: true });
  return folder;
}
