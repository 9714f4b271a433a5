import path from "node:path";
import { type SceneContinuityRecord, sceneKey } from "../../common/continuity.ts";
import type { ProjectRecord } from "../../common/project.ts";
import { currentFilm } from "../renamed-film.ts";
import type { Studio } from "../studio.ts";
import { type Guard, plannedChange, writeChange } from "./document-change.ts";
import { keepEarlierState } from "./earlier-states.ts";
import { filmPart } from "./film-part.ts";
import { projectFiles } from "./project-files.ts";
import type { SnapshotTrigger } from "./snapshots.ts";

type Part = keyof ProjectRecord;

/** Changes that Undo takes back one by one. */
const snapshots: { [Document in Part]?: { trigger: SnapshotTrigger; oncePerBurst?: boolean } } = {
  settings: { trigger: "look", oncePerBurst: true },
  takes: { trigger: "takes" },
  sceneContinuity: { trigger: "scene-continuity", oncePerBurst: true },
};

/** Writes one document of a film, after an earlier state was kept. Whoever has a copy of its own brings a guard for what was
 *  written meanwhile. False when the guard kept the document. */
export function writeDocument(
  studio: Studio,
  film: string,
  part: Part,
  value: unknown,
  guard?: Guard,
): boolean {
  const projectPath = currentFilm(studio, film);
  const file = path.join(projectPath, projectFiles[part]);
  const planned = plannedChange(file, value, guard);
  const { trigger, oncePerBurst } = snapshots[part] ?? {};
  keepEarlierState(studio, projectPath, [planned], trigger, { oncePerBurst });
  return writeChange(planned);
}

/** Changes what is fixed about one scene, and answers it. The window's copy of it is not told: whoever changes something that the
 *  window knows too pushes an event. */
export function changeScene(
  studio: Studio,
  film: string,
  sceneNumber: number,
  change: (scene: SceneContinuityRecord | undefined) => SceneContinuityRecord,
): SceneContinuityRecord {
  const key = sceneKey(sceneNumber);
  const scenes = filmPart(studio, film, "sceneContinuity");
  const scene = change(scenes?.[key]);
  writeDocument(studio, film, "sceneContinuity", { ...scenes, [key]: scene });
  return scene;
}
