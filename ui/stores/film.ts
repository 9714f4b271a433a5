import { uniqueTime } from "../../common/identifiers.ts";

/** Which film is open, and whether an answer is still for it. */

export interface OpenFilm {
  /** Stays the same as long as it is the same film, whatever happens to its folder. */
  id: string;
  /** The folder; null until the film was saved for the first time. */
  path: string | null;
}

let openFilm: () => OpenFilm | null = () => null;

/** The project store holds the open film, and itself asks here. */
export function followOpenFilm(read: () => OpenFilm | null): void {
  openFilm = read;
}

export function folderOfFilm(): string | null {
  return openFilm()?.path ?? null;
}

/** What to remember before waiting for an answer that belongs to the film. */
export function projectToken(): string | null {
  return openFilm()?.id ?? null;
}

/** Applies a late answer, unless another film was opened meanwhile; tells whether it did. */
export function ifSameProject(token: string | null, apply: () => void): boolean {
  if (token !== projectToken()) return false;
  apply();
  return true;
}

/** The films of this run by their folders. */
const ids = new Map<string, string>();
/** And by those that somebody has renamed since: what was ordered before names them. */
const formerIds = new Map<string, string>();

/** Gives a film that is opened again the id it had before, so that what was still on its way finds it. */
export function idOfFilmAt(path: string): string {
  const known = ids.get(path) ?? formerIds.get(path);
  if (known) return known;
  const id = newFilmId();
  ids.set(path, id);
  return id;
}

/** Where a film of this run lies; null as long as it was never saved. */
export function folderOf(id: string): string | null {
  for (const [path, each] of ids) if (each === id) return path;
  return null;
}

/** The film of a folder that is being opened. Another one may have lain there before it was renamed. */
export function idOfOpenedFilm(path: string): string {
  formerIds.delete(path);
  return idOfFilmAt(path);
}

/** A film's folder got another name outside the studio. */
export function followRename(formerPath: string, path: string): void {
  const id = ids.get(path) ?? idOfFilmAt(formerPath);
  ids.delete(formerPath);
  ids.set(path, id);
  formerIds.set(formerPath, id);
}

/** A film that is new, or was just saved under another name, takes over its folder. */
export function settleFilm(film: OpenFilm): void {
  for (const [path, id] of ids) if (id === film.id) ids.delete(path);
  if (film.path) ids.set(film.path, film.id);
}

export function newFilmId(): string {
  return `project-${uniqueTime()}`;
}
