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
    if (!renamed) return;
    rememberPlace(studio, known, inode);
    rememberPlace(studio, renamed);
    filmChanged(studio, { path: renamed });
  } catch {
    // A disk that doesn't answer says nothing about the film.
  }
}

/** Where films have lain in this run, each folder with its inode. The latest place of a film comes last. */
const places = new WeakMap<Studio, Map<string, string>>();

export function rememberPlace(studio: Studio, film: string, inode = inodeOf(film)): void {
  const known = places.get(studio) ?? new Map<string, string>();
  known.delete(film);
  if (inode) known.set(film, inode);
  places.set(studio, known);
}

/** Where a film is now, for work that took its path before it was renamed. */
export function currentFilm(studio: Studio, film: string): string {
  followRename(studio);
  const known = [...(places.get(studio) ?? [])];
  const inode = known.find(([place]) => place === film)?.[1];
  if (!inode || inodeOf(film) === inode) return film;
  return known.findLast(([place, one]) => one === inode && inodeOf(place) === inode)?.[0] ?? film;
}

/** The names under which the window, or what it has ordered, may still know the open film. */
export function formerPlaces(studio: Studio): string[] {
  const { path: present } = studio.project;
  const known = [...(places.get(studio)?.keys() ?? [])];
  return present ? known.filter((place) => place !== present && currentFilm(studio, place) === present) : [];
}

/** Tells one folder from all others, whatever it is called; undefined when none is there. A new folder may get the number
 *  of a deleted one, but not its time. */
export function inodeOf(folder: string): string | undefined {
  const stats = fs.statSync(folder, { throwIfNoEntry: false });
  return stats && `${stats.dev}:${stats.ino}:${stats.birthtimeMs}`;
}
