import fs from "node:fs";
import path from "node:path";
import { filmChanged, type Studio } from "./studio.ts";

/** The open film's folder may get another name while the studio works in it: it is then the same folder beside its old
 *  place, and the film goes on there. */
export function followRename(studio: Studio): void {
  const { path: known, inode } = studio.project;
  try {
    if (!known || !inode || inodeOf(known)) return;
    const parent = path.dirname(known);
    const beside = fs.readdirSync(parent).map((name) => path.join(parent, name));
    const renamed = beside.find((place) => inodeOf(place) === inode);
    if (renamed) filmChanged(studio, { path: renamed, formerPath: known });
  } catch {
    // A disk that doesn't answer says nothing about the film.
  }
}

/** Where a film is now, for work that took its path before it was renamed. */
export function presentFilm(studio: Studio, film: string): string {
  followRename(studio);
  const { path: present, formerPath } = studio.project;
  return present && film === formerPath ? present : film;
}

/** Tells one folder from all others, whatever it is called; undefined when none is there. */
export function inodeOf(folder: string): string | undefined {
  const stats = fs.statSync(folder, { throwIfNoEntry: false });
  return stats && `${stats.dev}:${stats.ino}`;
}
