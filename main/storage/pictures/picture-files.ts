import fs from "node:fs";
import path from "node:path";
import { sceneKey } from "../../../common/continuity.ts";
import type { Studio } from "../../studio.ts";
import { projectMediaRoot } from "../media-folder.ts";

/** What kinds of pictures a film's media folder holds for each scene. */
export type SceneMedia =
  "Captures" | "Locations" | "OpeningFrames" | "ScreenTests" | "Storyboards" | "Wardrobe";

/** Where the pictures of one scene lie. Most stand among the film's media; older ones and those that the director
 *  works with stand in the film's own folder. */
export interface SceneFolders {
  media(kind: SceneMedia): string;
  inFilm(...parts: string[]): string;
}

export function sceneFolders(studio: Studio, film: string, sceneNumber: number): SceneFolders {
  const scene = sceneKey(sceneNumber);
  return {
    media: (kind) => path.join(projectMediaRoot(studio.folders, film), kind, scene),
    inFilm: (...parts) => path.join(film, ...parts, scene),
  };
}

/** Where the lookbook's sections lie: among the film's media, and for older films in the film's own folder, where
 *  nothing is written any more. */
export function lookbookRoots({ folders }: Studio, film: string): { media: string; older: string } {
  return {
    media: path.join(projectMediaRoot(folders, film), "Zurere"),
    older: path.join(film, "production", "renders"),
  };
}

export function unique(paths: string[]): string[] {
  return [...new Set(paths)];
}

/** Pictures of the lookbook say in their names when they were saved: the files of a film that was sent or copied are all
 *  of one day. Those of the same age stay in their order. */
export function newestFirst(paths: readonly string[]): string[] {
  const savedAt = (file: string) =>
    Number(/^saved-(\d{13})-/.exec(path.basename(file))?.[1]) ||
    (fs.statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0);
  return paths
    .map((file) => ({ file, time: savedAt(file) }))
    .sort((one, other) => other.time - one.time)
    .map(({ file }) => file);
}

/** So many of them at most, in the order in which they were given. */
export function newestOf(paths: readonly string[], most: number): string[] {
  const kept = new Set(newestFirst(paths).slice(0, most));
  return paths.filter((file) => kept.has(file));
}
