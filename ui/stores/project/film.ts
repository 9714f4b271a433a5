import type { StateCreator } from "zustand";
import {
  defaultResetSettings,
  defaultStyleSettings,
  type KeyScene,
  type ProjectSettings,
  type WorldBuilderRecord,
} from "../../../common/project.ts";
import { patched } from "../../../common/records.ts";
import { idOfOpenedFilm, newFilmId, type OpenFilm, settleFilm } from "../film.ts";
import type { ProjectStore } from "../project.ts";

/** Which film is open, and what it keeps beside its script. */
export interface FilmSlice {
  currentProject: CurrentProject | null;
  keyScene: KeyScene | null;
  /** Frames of each scene's green takes, by scene number. */
  lookbookFrames: Record<string, string[]>;
  worldBuilder: WorldBuilderRecord | null;
  /** New and Close: from here on it is another film. */
  beginFilm(name?: string, path?: string | null): void;
  /** The film of a folder starts to be loaded. One that was open before in this run is the same film again. */
  enterFilm(path: string, name: string): void;
  /** Save As, and the first save: the same film in another folder. */
  moveFilm(path: string, name: string): void;
  setProject(project: CurrentProject): void;
  updateSettings(settings: Partial<ProjectSettings>): void;
  setKeyScene(scene: Omit<KeyScene, "referenceFrames">): void;
  setKeySceneFrames(frames: KeyScene["referenceFrames"]): void;
  clearKeyScene(): void;
  addLookbookFrames(sceneNumber: number, paths: string[]): void;
  getLookbookFrames(sceneNumber: number): string[];
  setWorldBuilder(world: WorldBuilderRecord | null): void;
  updateWorldBuilder(patch: Partial<WorldBuilderRecord>): void;
}

export interface CurrentProject extends OpenFilm {
  name: string;
  createdAt: string;
  modifiedAt: string;
  settings: ProjectSettings;
}

export const filmSlice: StateCreator<ProjectStore, [], [], FilmSlice> = (set, get) => ({
  currentProject: {
    ...freshProject({ id: "default-project", path: null }, "Untitled Project"),
    settings: defaultStyleSettings,
  },
  keyScene: null,
  lookbookFrames: {},
  worldBuilder: null,
  beginFilm(name = "Untitled Project", path = null) {
    const film = { id: newFilmId(), path };
    settleFilm(film);
    set({ currentProject: freshProject(film, name) });
  },
  enterFilm: (path, name) => set({ currentProject: freshProject({ id: idOfOpenedFilm(path), path }, name) }),
  moveFilm(path, name) {
    const { currentProject } = get();
    if (!currentProject) return;
    const moved = patched(currentProject, { path, name });
    settleFilm(moved);
    set({ currentProject: moved });
  },
  setProject: (currentProject) => set({ currentProject }),
  updateSettings(patch) {
    const { currentProject } = get();
    if (!currentProject) return;
    const settings = patched(currentProject.settings, patch);
    if (settings === currentProject.settings) return;
    set({ currentProject: { ...currentProject, settings, modifiedAt: now() } });
  },
  setKeyScene: (scene) => set({ keyScene: { ...scene, referenceFrames: null } }),
  setKeySceneFrames: (referenceFrames) =>
    set(({ keyScene }) => ({ keyScene: keyScene && patched(keyScene, { referenceFrames }) })),
  clearKeyScene: () => set({ keyScene: null }),
  addLookbookFrames(sceneNumber, paths) {
    if (paths.length === 0) return;
    const { lookbookFrames, getLookbookFrames } = get();
    set({
      lookbookFrames: { ...lookbookFrames, [sceneNumber]: [...getLookbookFrames(sceneNumber), ...paths] },
    });
  },
  getLookbookFrames: (sceneNumber) => get().lookbookFrames[sceneNumber] ?? noFrames,
  setWorldBuilder: (worldBuilder) => set({ worldBuilder }),
  updateWorldBuilder: (patch) =>
    set(({ worldBuilder }) => ({ worldBuilder: patched(worldBuilder ?? untrainedWorld, patch) })),
});

function freshProject(film: OpenFilm, name: string): CurrentProject {
  return { ...film, name, createdAt: now(), modifiedAt: now(), settings: defaultResetSettings };
}

const untrainedWorld: WorldBuilderRecord = {
  worldName: "",
  triggerWord: "",
  trainingMode: "style",
  status: "untrained",
  loraScale: 1,
  steps: 1000,
};

const noFrames: string[] = [];

function now(): string {
  return new Date().toISOString();
}
