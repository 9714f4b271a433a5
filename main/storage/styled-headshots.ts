import fs from "node:fs";
import path from "node:path";
import type { Folders } from "../studio.ts";
import { projectMediaRoot } from "./media-folder.ts";

/** An actor's headshot in the look of a film. Older films keep it among their own files. */
export function findStyledHeadshot(
  folders: Folders,
  actorSlug: string,
  styleName: string,
  projectPath: string,
): string | null {
  if (!projectPath) return null;
  const places = [
    path.join(projectMediaRoot(folders, projectPath), "Style", actorSlug, styleName),
    path.join(projectPath, "actors", actorSlug, "production-looks", styleName),
  ];
  return places.map((folder) => path.join(folder, "headshot.png")).find(fs.existsSync) ?? null;
}
