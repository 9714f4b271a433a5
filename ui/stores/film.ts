import type { StudioBridge } from "../../bridge/contracts.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { bridge } from "../bridge.ts";

/** Which film is open, and the one road by which its changes reach the disk at once. */

export interface OpenFilm {
  /** Stays the same as long as it is the same film, whatever happens to its folder. */
  id: string;
  /** The folder; null until the film was saved for the first time. */
  path: string | null;
}

let openFilm: () => OpenFilm | null = () => null;

/** The project store holds the open film, and itself sends through here. */
export function followOpenFilm(read: () => OpenFilm | null): void {
  openFilm = read;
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

type FilmSave = "saveSceneContinuity" | "savesTakesImmediately" | "saveStylesImmediately" | "actorSaveCast";

const holds = new Set<{ only?: FilmSave }>();
const travelling = new Set<FilmSave>();
const waiting = new Map<FilmSave, () => Promise<void>>();

/** Writes one document of the open film at once. Nobody waits for the answer: what fails here is carried by the
 *  next save of the whole film. While one is on its way, the later ones wait and go as one, or a hand on a slider would
 *  keep the disk busy long after it has let go. */
export function sendToFilm<Save extends FilmSave>(
  save: Save,
  latest: () => Parameters<StudioBridge[Save]>[0],
  more?: () => ProjectAddress,
): void {
  waiting.set(save, async () => {
    const call = bridge()?.[save] as ((document: unknown, about: object) => Promise<unknown>) | undefined;
    const document = latest();
    await call?.(document, { projectPath: openFilm()?.path ?? null, ...more?.() });
    // To pack a feature film takes longer than to show a letter. Whoever types waits for it now and then only.
    if (Object.keys(document).length > 50) await new Promise((resolve) => setTimeout(resolve, 250));
  });
  sendWaiting();
}

function sendWaiting(): void {
  for (const [save, send] of [...waiting]) {
    // Actors are the user's, and go even as the window closes.
    if (isHeld(save) || (travelling.has(save) && save !== "actorSaveCast")) continue;
    waiting.delete(save);
    travelling.add(save);
    const arrive = () => {
      travelling.delete(save);
      sendWaiting();
    };
    void send().then(arrive, arrive);
  }
}

/** Keeps documents (all, or only one kind) from being written until the answer is called. Each that was held
 *  goes once then, as it stands then. */
export function holdSends(only?: FilmSave): () => void {
  const hold = { only };
  holds.add(hold);
  return () => {
    holds.delete(hold);
    sendWaiting();
  };
}

function isHeld(save: FilmSave): boolean {
  return [...holds].some(({ only }) => !only || only === save);
}
