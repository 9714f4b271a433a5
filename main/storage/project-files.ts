import type { ProjectRecord } from "../../common/project.ts";

/** Where each part of a film lies in its folder, in the order in which a full save writes them. */
export const projectFiles = {
  settings: "styles.json",
  screenplay: "script/screenplay.json",
  characters: "characters/characters.json",
  actors: "actors/actors.json",
  castActors: "actors/cast-actors.json",
  castAssignments: "actors/cast-assignments.json",
  castAuditions: "actors/cast-auditions.json",
  locations: "locations/locations.json",
  takes: "takes/takes.json",
  scenes: "script/scenes.json",
  shots: "script/shots.json",
  keyScene: "director/key-scene.json",
  lookbookFrames: "director/lookbook-frames.json",
  sceneContinuity: "director/scene-continuity.json",
  cut: "takes/cut.json",
  worldBuilder: "director/world.json",
} as const satisfies Record<keyof ProjectRecord, string>;

/** Whoever may write into these writes the film. */
export const documentFolders = [
  ...new Set(Object.values(projectFiles).flatMap((file) => file.split("/").slice(0, -1))),
  "snapshots",
  "backups",
  "continuity",
  "production-look-cache",
];

/** What stands for a part that a film lacks. */
export const emptyProject: Record<keyof ProjectRecord, unknown> = {
  settings: {},
  screenplay: {},
  characters: [],
  actors: [],
  castActors: [],
  castAssignments: [],
  castAuditions: [],
  locations: [],
  takes: [],
  scenes: [],
  shots: [],
  keyScene: null,
  lookbookFrames: {},
  sceneContinuity: {},
  cut: null,
  worldBuilder: null,
};

/** The folder is a film exactly when it holds this file. */
export const manifestFile = "project.json";

/** The folders that a new film gets. */
export const skeletonFolders = [
  "script",
  "characters",
  "actors",
  "locations",
  "takes",
  "lookbook",
  "storyboards",
  "drafts",
  "exports",
];

/** The folders that backups copy: all that hold documents, so that a restored film is of one piece. */
export const backedUpFolders = [...skeletonFolders, "director"];
