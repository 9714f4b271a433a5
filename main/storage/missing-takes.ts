import path from "node:path";
import { messageOf } from "../../common/result.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { isOnDisk } from "../media/media-files.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { withCurrentPaths } from "./current-path.ts";
import { isDeleted } from "./deleted-files.ts";
import { filmPart } from "./film-part.ts";
import { readJsonSafe, writeJsonAtomic } from "./json-file.ts";

/** A take whose video was deleted leaves the film's list. The video may come back: out of the trash, or because a shared
 *  folder brings it later than the list. Its record waits beside the list until then, or the take would be an unknown one,
 *  without its rating, and missing in the cut. */

/** Notes the listed takes whose videos are gone, and gives these videos. A take that can't be noted stays listed. */
export function noteMissingTakes(studio: Studio, film: string): string[] {
  const gone = filmPart(studio, film, "takes").filter(({ metadata }) => isDeleted(metadata?.filePath));
  if (gone.length === 0) return [];
  const others = storedTakes(studio, film).filter(({ id }) => !gone.some((take) => take.id === id));
  try {
    writeJsonAtomic(document(studio, film), [...others, ...gone]);
  } catch (error) {
    console.warn("[takes] Those without a video stay listed:", messageOf(error));
    return [];
  }
  return gone.map(({ metadata }) => metadata.filePath);
}

/** Those whose videos are there again. */
export function returnedTakes(studio: Studio, film: string): TakeRecord[] {
  return storedTakes(studio, film).filter(({ metadata }) => isOnDisk(metadata?.filePath));
}

/** A take that is listed with its video may be removed for good later. */
export function forgetMissingTakes(studio: Studio, film: string, listed: readonly TakeRecord[]): void {
  const known = storedTakes(studio, film);
  const files = new Set(listed.map(({ metadata }) => metadata?.filePath));
  const missing = known.filter(
    ({ metadata }) => !files.has(metadata.filePath) || isDeleted(metadata.filePath),
  );
  if (missing.length < known.length) writeJsonAtomic(document(studio, film), missing);
}

function storedTakes(studio: Studio, film: string): TakeRecord[] {
  const takes = readJsonSafe<unknown>(document(studio, film), []);
  return withCurrentPaths(studio.folders, currentFilm(studio, film), Array.isArray(takes) ? takes : []);
}

function document(studio: Studio, film: string): string {
  return path.join(currentFilm(studio, film), "takes", "missing-takes.json");
}
