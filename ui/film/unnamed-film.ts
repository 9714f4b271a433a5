import { bridge } from "../bridge.ts";
import { useProjectStore } from "../stores/project.ts";
import { type Film, filmInStores, holdsWork, isSame, recordOf } from "./film-record.ts";
import { showFilm } from "./load-film.ts";

/** Whoever begins without having named a film has no folder for it. It is kept among the preferences until it has one,
 *  so that a power cut takes nothing. */
let kept: Film | null = null;

export function keepUnnamedFilm(): void {
  const film = filmInStores();
  keep(holdsWork(film) ? film : null);
}

/** Brings back what was kept; false when there is nothing. */
export async function showUnnamedFilm(): Promise<boolean> {
  const { unnamedFilm } = (await bridge()?.preferencesLoad()) ?? {};
  if (!unnamedFilm) return false;
  showFilm(unnamedFilm, { isOnDisk: false });
  kept = filmInStores();
  return true;
}

useProjectStore.subscribe(({ currentProject }) => {
  if (currentProject?.path) keep(null);
});

function keep(film: Film | null): void {
  if (isSame(film, kept)) return;
  kept = film;
  // The actors are in the user's own library.
  void bridge()?.preferencesSave({ unnamedFilm: film && { ...recordOf(film), castActors: [] } });
}
