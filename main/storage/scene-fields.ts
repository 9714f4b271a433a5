import path from "node:path";
import { type SceneContinuity, type SceneContinuityRecord, sceneKey } from "../../common/continuity.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { currentDocument } from "./current-document.ts";
import { withCurrentPaths } from "./current-path.ts";
import { projectFiles } from "./project-files.ts";

/** The records of a film's scenes as they were written, each file where it lay then. The answer is shared with others: it
 *  stays as it is. */
export function scenesAsWritten(studio: Studio, film: string): SceneContinuity {
  const present = currentDocument(path.join(currentFilm(studio, film), projectFiles.sceneContinuity));
  return Object(present && "value" in present && present.value);
}

/** Some of what one record holds. Only their files are looked for: a whole film names thousands. */
export function sceneFields<Field extends keyof SceneContinuityRecord>(
  studio: Studio,
  film: string,
  sceneNumber: number,
  fields: readonly Field[],
): Pick<SceneContinuityRecord, Field> {
  const scene = scenesAsWritten(studio, film)[sceneKey(sceneNumber)] ?? {};
  const known = Object.fromEntries(
    fields.flatMap((field) => (field in scene ? [[field, scene[field]]] : [])),
  );
  return withCurrentPaths(studio.folders, currentFilm(studio, film), known) as Pick<
    SceneContinuityRecord,
    Field
  >;
}
