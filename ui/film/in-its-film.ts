import { ifSameProject, projectToken } from "../stores/film.ts";
import { filmSettled } from "./film-commands.ts";
import { useFilmStatus } from "./film-status.ts";
import { projectReady } from "./loading.ts";

const waiting: { film: string | null; apply: () => void }[] = [];

/** For what was paid for and arrives late: it goes into the film it was made for, and into no other. While that film is
 *  closed it waits, as long as the studio runs. `film` is the `projectToken()` of when the work began. */
export async function inItsFilm(film: string | null, apply: () => void): Promise<void> {
  await filmSettled();
  await projectReady();
  if (!ifSameProject(film, apply)) waiting.push({ film, apply });
}

/** Tells each time that a film was opened, until the answer is called. */
export function onFilmOpened(listener: () => void): () => void {
  return useFilmStatus.subscribe(({ isLoading }, before) => {
    if (!isLoading && before.isLoading) void projectReady().then(listener);
  });
}

onFilmOpened(() => {
  const film = projectToken();
  for (const late of waiting.filter((one) => one.film === film)) {
    waiting.splice(waiting.indexOf(late), 1);
    late.apply();
  }
});
