import type { ProjectRecord } from "../common/project.ts";
import { readProjectData } from "../main/storage/project-reader.ts";
import type { Folders } from "../main/studio.ts";
import { featureFilm } from "./feature-film.ts";

/** A film that has the same number in every document, so that it tells which save each of them comes from. */
export function numberedFilm(n: number): ProjectRecord {
  const text = String(n);
  const lists = ["characters", "actors", "castActors", "castAssignments", "castAuditions"].concat(
    ...["locations", "takes", "scenes", "shots"],
  );
  return {
    settings: { filmStock: text },
    screenplay: { type: "doc", content: [{ type: "action", content: [{ type: "text", text }] }] },
    ...Object.fromEntries(lists.map((list) => [list, [{ id: text }, ...takes]])),
    keyScene: { sceneNumber: n, referenceFrames: null },
    lookbookFrames: { 1: [text] },
    sceneContinuity: { "scene-1": { directorNotes: text } },
  } as unknown as ProjectRecord;
}

const { takes } = featureFilm({ scenes: 3, takes: 20 });

/** The number that each document of such a film carries on disk. */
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
