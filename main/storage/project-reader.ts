import fs from "node:fs";
import path from "node:path";
import { type OpenedProject, projectNameOf } from "../../common/project.ts";
import { FilmError, messageOf } from "../../common/result.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { readPlainFile } from "../../desktop/replace-file.ts";
import type { Folders } from "../studio.ts";
import { withoutDeletedActors } from "./actor-library.ts";
import { currentDocument } from "./current-document.ts";
import { withCurrentPaths } from "./current-path.ts";
import { rememberContent } from "./known-content.ts";
import { projectMediaRoot } from "./media-folder.ts";
import { documentFolders, projectFiles } from "./project-files.ts";
import { readManifest } from "./project-manifest.ts";
import { recoveredAuditions, recoverOpeningFrames, recoverStoryboards } from "./project-recovery.ts";

/** Reads a whole film and completes it with pictures and auditions that lie on disk but never reached its
 *  documents. Only the returned record is completed; the next save brings that to disk. A damaged document ends
 *  the read, so that nothing is ever saved over it. */
export function readProjectData(folders: Folders, projectPath: string): OpenedProject {
  const read = <Value>(file: string, whenMissing: Value): Value =>
    readDocument(path.join(projectPath, file), whenMissing);

  const screenplay = read(projectFiles.screenplay, null);
  const records: Omit<OpenedProject, "screenplay" | "projectPath" | "projectName" | "lastScene"> = {
    settings: read(projectFiles.settings, {}),
    characters: read(projectFiles.characters, []),
    actors: read(projectFiles.actors, []),
    castActors: withoutDeletedActors(folders, read(projectFiles.castActors, [])),
    castAssignments: read(projectFiles.castAssignments, []),
    castAuditions: read(projectFiles.castAuditions, []),
    locations: read(projectFiles.locations, []),
    takes: read(projectFiles.takes, []),
    scenes: read(projectFiles.scenes, []),
    shots: read(projectFiles.shots, []),
    keyScene: read(projectFiles.keyScene, null),
    lookbookFrames: read(projectFiles.lookbookFrames, {}),
    sceneContinuity: read(projectFiles.sceneContinuity, {}),
    cut: read(projectFiles.cut, null),
    worldBuilder: read(projectFiles.worldBuilder, null),
  };
  const project: OpenedProject = {
    projectPath,
    projectName: projectNameOf(projectPath),
    screenplay,
    lastScene: readManifest(projectPath).lastScene,
    ...withCurrentPaths(folders, projectPath, records),
  };

  project.takes = listedOnce(project);

  // The first save compares with these; it should not have to read them all again.
  for (const file of Object.values(projectFiles)) currentDocument(path.join(projectPath, file));

  attempt("opening frames", () => recoverOpeningFrames(projectPath, project.sceneContinuity));
  attempt("storyboards", () =>
    recoverStoryboards(projectPath, projectMediaRoot(folders, projectPath), project.sceneContinuity),
  );
  attempt("auditions", () => {
    const known = project.castAuditions;
    const found = recoveredAuditions(projectMediaRoot(folders, projectPath), known);
    if (found.length > 0) project.castAuditions = [...known, ...found];
  });
  return project;
}

/** A copied film may have its takes a second time, as they were found on the disk beside those from its old place. What
 *  somebody judged or cut stays. */
function listedOnce({ takes, cut }: OpenedProject): OpenedProject["takes"] {
  const isFound = ({ id }: TakeRecord) => String(id).endsWith("_disk");
  const known = new Set(takes.filter((take) => !isFound(take)).map(({ metadata }) => metadata?.filePath));
  return takes.filter((take) => {
    const { rating, filePath, notesAfterTake } = take.metadata ?? {};
    const isDouble = isFound(take) && known.has(filePath) && rating === "unrated" && !notesAfterTake;
    return !isDouble || JSON.stringify(cut).includes(`"${take.id}"`);
  });
}

/** Saving such a film would change files elsewhere: another film, or any of this user's. Media may lie elsewhere. */
export function refuseLinkedDocuments(projectPath: string): void {
  for (const folder of documentFolders) {
    const stats = fs.lstatSync(path.join(projectPath, folder), { throwIfNoEntry: false });
    if (!stats?.isSymbolicLink()) continue;
    throw new FilmError(
      "linked folder",
      `Its folder “${folder}” is only a link to another place, and saving could overwrite what is there.`,
    );
  }
}

/** Throws when the document is there but damaged, or holds a record where a list belongs. */
export function readDocument<Value>(file: string, whenMissing: Value): Value {
  try {
    const text = readPlainFile(file);
    rememberContent(file, text);
    if (text === undefined) return whenMissing;
    const value = JSON.parse(text) ?? whenMissing;
    if (whenMissing === null) return value;
    if (typeof value !== "object" || Array.isArray(value) !== Array.isArray(whenMissing)) {
      throw new Error("It holds something else.");
    }
    return (Array.isArray(value) ? value.filter((item) => item !== null) : value) as Value;
  } catch (error) {
    const message = `${path.basename(file)} cannot be read: ${messageOf(error)}`;
    throw new FilmError("unreadable document", message, { cause: error });
  }
}

/** Looks for something that an older film has lost. Where that fails, the film opens without it. */
function attempt(what: string, recover: () => void): void {
  try {
    recover();
  } catch (error) {
    console.warn(`[recovery] Could not look for ${what}:`, error);
  }
}
