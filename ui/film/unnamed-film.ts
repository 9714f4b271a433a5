import type { ProjectRecord } from "../../common/project.ts";
import { isSame } from "../../common/records.ts";
import { bridge } from "../bridge.ts";
import { useProjectStore } from "../stores/project.ts";
import { type Film, filmInStores, holdsWork, recordOf } from "./film-record.ts";
import { showFilm } from "./load-film.ts";

/** Whoever begins without having named a film has no folder for it. It is kept among the preferences until it has one,
 *  so that a power cut takes nothing. */
let kept: Film | null = null;

/** False when it could not be kept. */
export function keepUnnamedFilm(): Promise<boolean> {
  const film = filmInStores();
  return keep(holdsWork(film) ? film : null);
}

export async function keptUnnamedFilm(): Promise<ProjectRecord | undefined> {
  return (await bridge()?.preferencesLoad())?.unnamedFilm ?? undefined;
}

export function showUnnamedFilm(film: ProjectRecord): void {
  showFilm(film, { isOnDisk: false });
  kept = filmInStores();
}

useProjectStore.subscribe(({ currentProject }) => {
  if (currentProject?.path) void keep(null);
});

async function keep(film: Film | null): Promise<boolean> {
  if (isSame(film, kept)) return true;
  const before = kept;
  kept = film;
  // The actors are in the user's own library.
  const unnamedFilm = film && { ...recordOf(film), castActors: [] };
  const answer = await bridge()
    ?.preferencesSave({ unnamedFilm })
    .catch(() => null);
  if (!answer?.success) kept = before;
  return Boolean(answer?.success);
}
