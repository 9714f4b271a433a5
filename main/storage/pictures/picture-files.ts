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

export function unique(paths: string[]): string[] {
  return [...new Set(paths)];
}
