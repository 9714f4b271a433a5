import path from "node:path";
import type { CastAssignment } from "../../common/cast.ts";
import {
  isComposedFrame,
  pinnedOpeningFrame,
  type SceneContinuityRecord,
  sceneKey,
} from "../../common/continuity.ts";
import { skipStoryboard } from "../../common/continuity-changes.ts";
import { firstPicture, storyboardToFilm } from "../../common/direct/first-picture.ts";
import type { ProjectRecord } from "../../common/project.ts";
import { messageOf } from "../../common/result.ts";
import type { Studio } from "../studio.ts";
import { withCurrentPaths } from "./current-path.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { partAsWritten } from "./film-part.ts";
import { projectFiles } from "./project-files.ts";
import { readProjectData } from "./project-reader.ts";

type PaintedCast = Pick<ProjectRecord, "castAssignments" | "sceneContinuity">;

/** Who plays what, and with which pictures. */
export function paintedCast(studio: Studio, film: string): PaintedCast {
  return {
    castAssignments: partAsWritten(studio, film, "castAssignments"),
    sceneContinuity: partAsWritten(studio, film, "sceneContinuity"),
  };
}

/** After the film went back: what was painted since stays, but whoever has a role again isn't filmed from a picture of
 *  somebody else, who had it in the film that was left. */
export function dropLaterCast(studio: Studio, film: string, left: PaintedCast): void {
  try {
    const isRecast = ({ characterName, actorId }: CastAssignment) =>
      left.castAssignments.some((role) => role.characterName === characterName && role.actorId !== actorId);
    const recast = partAsWritten(studio, film, "castAssignments").filter(isRecast);
    if (recast.length === 0) return;
    const before = withCurrentPaths(studio.folders, film, left.sceneContinuity);
    // As it is opened next: storyboards that its records lack are found again then.
    const { characters, sceneContinuity } = readProjectData(studio.folders, film);
    for (const { name, scenes } of characters) {
      if (!recast.some(({ characterName }) => characterName === name)) continue;
      for (const key of scenes.map(sceneKey)) {
        const scene = sceneContinuity[key];
        const begins = firstPicture(scene)?.imagePath;
        if (scene && begins && begins === firstPicture(before[key])?.imagePath)
          sceneContinuity[key] = withoutPaintedStart(scene);
      }
    }
    writeChange(plannedChange(path.join(film, projectFiles.sceneContinuity), sceneContinuity));
  } catch (error) {
    // What was left may have been damaged, and that the very reason to go back.
    console.warn("[recovery] Could not look for pictures of a later cast:", messageOf(error));
  }
}

/** What somebody chose by hand counts whoever plays. */
function withoutPaintedStart(scene: SceneContinuityRecord): SceneContinuityRecord {
  const isPainted = isComposedFrame(pinnedOpeningFrame(scene)?.imagePath ?? "");
  const unpinned = isPainted ? { ...scene, openingFramePinnedId: null } : scene;
  return storyboardToFilm(scene)?.planCached ? skipStoryboard(unpinned, true)! : unpinned;
}
