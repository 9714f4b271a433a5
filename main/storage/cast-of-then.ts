import path from "node:path";
import type { CastAssignment } from "../../common/cast.ts";
import { type SceneContinuity, type SceneContinuityRecord, sceneKey } from "../../common/continuity.ts";
import { firstPicture, withoutPaintedStart } from "../../common/direct/first-picture.ts";
import { withRenamedRole } from "../../common/direct/learned-cast.ts";
import type { ProjectRecord } from "../../common/project.ts";
import { messageOf } from "../../common/result.ts";
import type { Studio } from "../studio.ts";
import { withCurrentPaths } from "./current-path.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { partAsWritten } from "./film-part.ts";
import { projectFiles } from "./project-files.ts";
import { readProjectData } from "./project-reader.ts";

/** Who plays what, and with which pictures. */
type FilmedCast = Pick<ProjectRecord, "castAssignments" | "characters" | "sceneContinuity">;

export function filmedCast(studio: Studio, film: string): FilmedCast {
  return {
    castAssignments: rolesIn(studio, film, "castAssignments"),
    characters: rolesIn(studio, film, "characters"),
    sceneContinuity: partAsWritten(studio, film, "sceneContinuity"),
  };
}

/** Something else may stand there, and be the very reason to go back. */
function rolesIn<Part extends "castAssignments" | "characters">(
  studio: Studio,
  film: string,
  part: Part,
): ProjectRecord[Part] {
  const roles = partAsWritten(studio, film, part);
  return (Array.isArray(roles) ? roles.filter(Boolean) : []) as ProjectRecord[Part];
}

/** After the film went back: what was painted since stays, but whoever has a role again isn't filmed from a picture of
 *  somebody else, who had it in the film that was left. */
export function dropLaterCast(studio: Studio, film: string, left: FilmedCast): void {
  try {
    const isRecast = ({ characterName, actorId }: CastAssignment) =>
      left.castAssignments.some((role) => role.characterName === characterName && role.actorId !== actorId);
    const recast = rolesIn(studio, film, "castAssignments").filter(isRecast);
    if (recast.length === 0) return;
    const before = withCurrentPaths(studio.folders, film, left.sceneContinuity);
    // As it is opened next: storyboards that its records lack are found again then.
    const { characters, sceneContinuity } = readProjectData(studio.folders, film);
    for (const { name, scenes } of characters) {
      if (!recast.some(({ characterName }) => characterName === name)) continue;
      for (const key of scenes.map(sceneKey)) {
        const scene = sceneContinuity[key];
        const begins = firstPicture(scene)?.imagePath;
        if (begins && begins === firstPicture(before[key])?.imagePath)
          sceneContinuity[key] = withoutPaintedStart(scene)!;
      }
    }
    writeChange(plannedChange(path.join(film, projectFiles.sceneContinuity), sceneContinuity));
  } catch (error) {
    // It went back all the same.
    console.warn("[recovery] Could not look for pictures of a later cast:", messageOf(error));
  }
}

/** Scenes of the film that was `left`, with each role under the name that it has again. */
export function withNamesOfThen(
  studio: Studio,
  film: string,
  left: FilmedCast,
  scenes: SceneContinuity,
): SceneContinuity {
  const roles = rolesIn(studio, film, "characters");
  const renamed = left.characters.flatMap(({ id, name }) => {
    const former = roles.find((role) => role.id === id)?.name ?? name;
    return !name || former === name ? [] : [{ name, former }];
  });
  if (renamed.length === 0) return scenes;
  const withFormer = (scene: SceneContinuityRecord) =>
    renamed.reduce((known, { name, former }) => withRenamedRole(known, name, former), scene);
  return Object.fromEntries(Object.entries(scenes).map(([key, scene]) => [key, scene && withFormer(scene)]));
}
