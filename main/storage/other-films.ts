import fs from "node:fs";
import path from "node:path";
import { countShown } from "../../common/shown-files.ts";
import type { Studio } from "../studio.ts";
import { entriesOf } from "./folder-entries.ts";
import { readJsonSafe } from "./json-file.ts";
import { readRecentProjects } from "./preferences.ts";
import { projectFiles } from "./project-files.ts";

/** Another film than the open one that shows the file. One that was made by Save As goes on showing the pictures and
 *  takes of the film it came from. */
export function otherFilmShowing(studio: Studio, file: string): string | undefined {
  const words = JSON.stringify(file).slice(1, -1);
  return otherFilms(studio).find((film) =>
    Object.values(projectFiles).some((name) => {
      const document = path.join(film, name);
      // Hardly any document names it, and feature films are slow to parse.
      const isNamed = fs.existsSync(document) && fs.readFileSync(document).includes(words);
      return isNamed && countShown(readJsonSafe<unknown>(document, null), file) > 0;
    }),
  );
}

/** Those that were opened lately, and those that lie where films lie. */
function otherFilms(studio: Studio): string[] {
  const open = studio.project.path ?? "";
  const besides = [studio.folders.films, path.dirname(open)].flatMap((folder) =>
    entriesOf(folder).map(({ name }) => path.join(folder, name)),
  );
  const films = new Set([...readRecentProjects(studio), ...besides].filter((film) => film.endsWith(".qvtr")));
  return [...films].filter((film) => realPath(film) !== realPath(open));
}

/** A film may be opened by way of a link. */
function realPath(film: string): string {
  return fs.existsSync(film) ? fs.realpathSync(film) : film;
}
