import fs from "node:fs";
import path from "node:path";
import type { ProjectRecord } from "../common/project.ts";
import type { ScreenplayDocument } from "../common/screenplay/document.ts";
import { elementsToDocument } from "../common/screenplay/elements.ts";
import { parseFountain } from "../common/screenplay/import/fountain.ts";
import { manifestFile, projectFiles } from "../main/storage/project-files.ts";
import { studioFolders } from "../main/studio.ts";

/** Puts a film into a home, as the one that was open last. Gives its folder. */
export function placeFilm(home: string, name = "Night Shoot", film: Partial<ProjectRecord> = {}): string {
  const { films, data } = studioFolders(home);
  const folder = path.join(films, `${name}.qvtr`);
  write(path.join(folder, manifestFile), { name, version: "1.0" });
  for (const [part, file] of Object.entries(projectFiles)) {
    if (part in film) write(path.join(folder, file), film[part as keyof ProjectRecord]);
  }
  write(path.join(data, "prefs.json"), { lastProjectPath: folder, recentProjects: [folder] });
  return folder;
}

/** A screenplay of these scenes, speeches and actions, written as in a text editor. */
export function script(...parts: string[]): ScreenplayDocument {
  return elementsToDocument(parseFountain(parts.join("\n\n")));
}

function write(file: string, value: unknown): void {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, JSON.stringify(value, null, 2));
}
