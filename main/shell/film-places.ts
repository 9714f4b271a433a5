import path from "node:path";
import { projectMediaRoot } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";

/** Where a film-maker looks for files first: all films, then what belongs to the open one. */
export function filmPlaces(studio: Studio): { name: string; path: string }[] {
  const places = [{ name: "Films", path: studio.folders.films }];
  const film = studio.project.path;
  if (!film) return places;
  const folder = path.dirname(film);
  if (folder !== studio.folders.films) places.push({ name: path.basename(folder), path: folder });
  return [
    ...places,
    { name: `Media of ${path.parse(film).name}`, path: projectMediaRoot(studio.folders, film) },
  ];
}
