import path from "node:path";
import type { ProjectRecord } from "../../common/project.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { currentDocument } from "./current-document.ts";
import { withCurrentPaths } from "./current-path.ts";
import { emptyProject, projectFiles } from "./project-files.ts";

/** One part of a film as it stands on disk, with its pictures and takes where they lie now. The answer is shared with
 *  others: it stays as it is. */
export function filmPart<Part extends keyof ProjectRecord>(
  studio: Studio,
  film: string,
  part: Part,
): ProjectRecord[Part] {
  const folder = currentFilm(studio, film);
  const present = currentDocument(path.join(folder, projectFiles[part]));
  const value = (present && "value" in present && present.value) || emptyProject[part];
  return (
    part === "screenplay" ? value : withCurrentPaths(studio.folders, folder, value)
  ) as ProjectRecord[Part];
}
