import path from "node:path";
import type { SceneContinuityRecord, Storyboard } from "../../common/continuity.ts";
import { changeOpeningFrame, removeOpeningFrame } from "../../common/continuity-changes.ts";
import { plainPath } from "../../common/local-path.ts";
import type { ProjectRecord } from "../../common/project.ts";
import { messageOf } from "../../common/result.ts";
import type { Folders } from "../studio.ts";
import { withCurrentPaths } from "./current-path.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { isThere } from "./folder-entries.ts";
import { readJsonSafe } from "./json-file.ts";
import { projectFiles } from "./project-files.ts";

/** Whether somebody deleted the file of a record: the folder in which it lay is there, and it is not. Where the folder
 *  is missing too, the media come later, or lie on a disk that isn't plugged in. */
export function isDeleted(file: string | null | undefined): boolean {
  const place = typeof file === "string" ? plainPath(file) : "";
  try {
    return path.isAbsolute(place) && !isThere(place) && isThere(path.dirname(place));
  } catch {
    return false;
  }
}

/** After the film went back to an earlier state: nothing brings back the files of pictures and auditions that were
 *  deleted since, so they leave its documents again. */
export function forgetDeletedMedia(folders: Folders, film: string): void {
  for (const part of Object.keys(forget) as (keyof ProjectRecord)[]) {
    const file = path.join(film, projectFiles[part]);
    try {
      const value = readJsonSafe<ProjectRecord[typeof part] | null>(file, null);
      const present = withCurrentPaths(folders, film, value);
      if (present) writeChange(plannedChange(file, withoutDeletedMedia(part, present)));
    } catch (error) {
      // A document of another kind is told of when the film is read.
      console.warn("[recovery] Could not look for deleted media:", messageOf(error));
    }
  }
}

export function withoutDeletedMedia<Document>(part: keyof ProjectRecord, document: Document): Document {
  return forget[part] ? (forget[part](document as never) as Document) : document;
}

const forget: { [Part in keyof ProjectRecord]?: (document: ProjectRecord[Part]) => ProjectRecord[Part] } = {
  sceneContinuity: (scenes) =>
    Object.fromEntries(Object.entries(scenes).map(([key, scene]) => [key, withoutDeleted(scene)])),
  locations: (locations) =>
    locations.map((location) =>
      isDeleted(location.canonicalRenderPath) ? { ...location, canonicalRenderPath: undefined } : location,
    ),
  castAuditions: (auditions) => auditions.filter(({ videoPath }) => !isDeleted(videoPath)),
};

function withoutDeleted(scene: SceneContinuityRecord): SceneContinuityRecord {
  let left: SceneContinuityRecord | undefined = scene;
  for (const { id, imagePath, storyboards } of scene.anchorFrames ?? []) {
    const boards = storyboards?.map(withoutDeletedFrames);
    if (!isDeleted(imagePath))
      left = changeOpeningFrame(left, id, (frame) => ({ ...frame, ...(boards && { storyboards: boards }) }));
    // Its storyboard may still be there.
    else if (boards?.some(({ frames }) => frames?.length > 0)) {
      left = changeOpeningFrame(left, id, (frame) => ({ ...frame, imagePath: "", storyboards: boards }));
    } else left = removeOpeningFrame(left, id);
  }
  const characters = Object.entries(scene.characters ?? {}).map(([id, look]) => [
    id,
    isDeleted(look?.bodyShot) ? { ...look, bodyShot: undefined, approved: false } : look,
  ]);
  return {
    ...left,
    ...(scene.characters && { characters: Object.fromEntries(characters) }),
    ...(isDeleted(scene.locationImagePath) && { locationImagePath: null }),
  };
}

function withoutDeletedFrames(storyboard: Storyboard): Storyboard {
  const frames = storyboard.frames?.filter(({ imagePath }) => !isDeleted(imagePath));
  if (frames?.length === storyboard.frames?.length) return storyboard;
  return { ...storyboard, frames: frames.map((frame, index) => ({ ...frame, index })) };
}
