import fs from "node:fs";
import path from "node:path";
import { isPathSegment, pathSegment } from "../../common/path-segments.ts";
import type { Folders, Studio } from "../studio.ts";
import { entriesOf } from "./folder-entries.ts";
import { localTime } from "./local-time.ts";
import { readManifest } from "./project-manifest.ts";

/** Where a film's generated media lie: beside the films, under the film's name unless its manifest tells another
 *  one. Creates nothing. `projectName` is the name by which the film was opened; it differs from the folder's when
 *  that was renamed outside the studio. */
export function projectMediaRoot(
  folders: Folders,
  projectPath: string,
  projectName = folderName(projectPath),
): string {
  const { mediaFolder } = readManifest(projectPath);
  return path.join(folders.films, isPathSegment(mediaFolder) ? mediaFolder : pathSegment(projectName));
}

/** A folder among the open film's media, created when missing. */
export function projectMediaFolder(studio: Studio, ...parts: string[]): string {
  const folder = path.join(openMediaRoot(studio), ...parts);
  fs.mkdirSync(folder, { recursive: true });
  return folder;
}

/** Whether a file lies in the open film's own folder or among its media. */
export function isFileOfOpenFilm(studio: Studio, file: string): boolean {
  const folders = [openMediaRoot(studio), ...(studio.project.path ? [studio.project.path] : [])];
  return folders.some((folder) => {
    const [first] = path.relative(folder, path.resolve(file)).split(path.sep);
    return first !== "" && first !== "..";
  });
}

function openMediaRoot({ folders, project }: Studio): string {
  return project.path ? projectMediaRoot(folders, project.path) : path.join(folders.films, "Unsaved Project");
}

/** Where an earlier film of the same name left its media, a new one would show them as its own: it gets a folder
 *  under a name that no other film will have. */
export function newMediaFolder(studio: Studio, projectPath: string): string | undefined {
  const name = folderName(projectPath);
  const isTaken = entriesOf(path.join(studio.folders.films, name)).length > 0;
  return isTaken ? `${name} (begun ${localTime(studio.clock.now()).join(" ")})` : undefined;
}

/** `.qvtr` is removed in any letter case here, although a film's name and title only lose a lower-case one. */
function folderName(projectPath: string): string {
  return path.basename(projectPath).replace(/\.qvtr$/i, "");
}
