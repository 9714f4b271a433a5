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
  const [open, kept] = await Promise.all([bridge()?.getCurrentProjectInfo(), keptUnnamedFilm()]);
  if (!open?.projectPath && kept) return { unnamed: kept };
  return { answer: await bridge()?.openProjectByPath(open?.projectPath ?? undefined) };
}
