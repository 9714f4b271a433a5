import { readProjectData } from "../main/storage/project-reader.ts";
import type { Folders } from "../main/studio.ts";

/** The number that each document of a film carries which `save-until-killed.ts` has saved. */
export function savedNumbers(folders: Folders, film: string): number[] {
  const project = readProjectData(folders, film);
  const lists = [
    project.characters,
    project.actors,
    project.castActors,
    project.castAssignments,
    project.castAuditions,
    project.locations,
    project.takes,
    project.scenes,
    project.shots,
  ] as unknown as { id: string }[][];
  return [
    project.settings.filmStock,
    project.screenplay?.content[0]?.content?.[0]?.text,
    project.keyScene?.sceneNumber,
    project.lookbookFrames[1]?.[0],
    project.sceneContinuity["scene-1"]?.directorNotes,
    ...lists.map((list) => list[0]?.id),
  ].map(Number);
}
