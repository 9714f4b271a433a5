import type { Failure } from "../../common/result.ts";
import { answering, noProjectOpen } from "../handlers.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { isProject } from "./project-writer.ts";

/** The film that a request is about: the one that it names, else the open one. Files are written into it, so a folder
 *  that is no film is refused. */
export function filmMeant(studio: Studio, projectPath?: string | null): string | null {
  if (!projectPath) return studio.project.path;
  const film = currentFilm(studio, projectPath);
  if (!isProject(film)) throw new Error(`There is no film in ${film}`);
  return film;
}

/** Serves a request that may name its film. What the work throws becomes the answer. */
export function inFilmMeant<Answer>(
  studio: Studio,
  projectPath: string | null | undefined,
  work: (film: string) => Answer | Promise<Answer>,
): Promise<Answer | Failure> {
  return answering<Answer | Failure>(null, () => {
    const film = filmMeant(studio, projectPath);
    return film ? work(film) : noProjectOpen;
  });
}
