import { bridge } from "../bridge.ts";
import { keptUnnamedFilm } from "./unnamed-film.ts";

let readAhead: ReturnType<typeof readLastFilm> | null = null;

/** The film that the main process has open, or else the last one; or pages that belong to no film yet. */
export function lastFilm(): ReturnType<typeof readLastFilm> {
  const reading = readAhead ?? readLastFilm();
  readAhead = null;
  return reading;
}

/** Has it read while it is still being found out whether its owner may come in. */
export function readLastFilmAhead(): void {
  readAhead = readLastFilm();
}

/** By the time somebody has signed in it may have changed. */
export function forgetFilmReadAhead(): void {
  readAhead = null;
}

async function readLastFilm() {
  const { projectPath } = (await bridge()?.getCurrentProjectInfo()) ?? {};
  const unnamed = projectPath ? undefined : await keptUnnamedFilm();
  const answer = unnamed ? undefined : await bridge()?.openProjectByPath(projectPath ?? undefined);
  return { unnamed, answer };
}
