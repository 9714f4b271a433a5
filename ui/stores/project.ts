import type {
  ReferenceTake,
  RenderEngine,
  SceneContinuity,
  SceneContinuityRecord,
  Storyboard,
} from "../../common/continuity.ts";
import {
  type ContentMode,
  defaultResetSettings,
  defaultStyleSettings,
  type KeyScene,
  type ProjectSettings,
  type WorldBuilderRecord,
} from "../../common/project.ts";
import { defaultVideoModel, withRenderEngine, withRenderSettings } from "../../common/video-models.ts";
import { readLocal, writeLocal } from "../local-storage.ts";
import { fireWindowEvent } from "../window-events.ts";
import { createStore } from "./create-store.ts";
import { followOpenFilm, idOfFilmAt, newFilmId, type OpenFilm, sendToFilm, settleFilm } from "./film.ts";
import { patched, storedAlike } from "./records.ts";
import {
  addAnchor,
  addMissingAnchors,
  addStoryboard,
  changeAnchor,
  changeStoryboard,
  mergeScene,
  newAnchor,
  removeAnchor,
  removeStoryboardFrame,
  replaceStoryboardFrame,
  setInBlank,
  setInEmpty,
  setInExisting,
  skipStoryboard,
} from "./scene-continuity.ts";

/** The open film: its identity, its look, and what is fixed about each scene. */
export interface ProjectStore {
  currentProject: CurrentProject | null;
  isLeftPanelOpen: boolean;
  isRightPanelOpen: boolean;
  appMode: AppMode;
  /** Also -1 for imported takes and -2 for pickup shots. */
  selectedSceneNumber: number | null;
  contentMode: ContentMode;
  animationStyleId: string | null;
  customAnimationStyle: string | null;
  keyScene: KeyScene | null;
  /** Frames of each scene's green takes, by scene number. */
  lookbookFrames: Record<string, string[]>;
  sceneContinuity: SceneContinuity;
  /** The cast's headshots in the look of the film, by actor. */
  productionLookResults: Record<string, string>;
  /** Counts the times the results were replaced, so that pictures can be asked for afresh. */
  productionLookVersion: number;
  selectedVideoModel: string;
  /** What the Direct tab renders with; not saved. */
  sceneRenderModel: string;
  worldBuilder: WorldBuilderRecord | null;

  /** New and Close: from here on it is another film. */
  beginFilm(name?: string, path?: string | null): void;
  /** The film of a folder starts to be loaded. One that was open before in this run is the same film again. */
  enterFilm(path: string, name: string): void;
  /** Save As, and the first save: the same film in another folder. */
  moveFilm(path: string, name: string): void;

  setAppMode(mode: AppMode): void;
  toggleLeftPanel(): void;
  toggleRightPanel(): void;
  setSelectedScene(sceneNumber: number | null): void;
  setProject(project: CurrentProject): void;
  updateSettings(settings: Partial<ProjectSettings>): void;
  setContentMode(mode: ContentMode): void;
  setAnimationStyle(styleId: string | null): void;
  setCustomAnimationStyle(style: string | null): void;
  setSelectedVideoModel(modelId: string): void;
  setSceneRenderModel(modelId: string): void;
  setWorldBuilder(world: WorldBuilderRecord | null): void;
  updateWorldBuilder(patch: Partial<WorldBuilderRecord>): void;
  setKeyScene(scene: Omit<KeyScene, "referenceFrames">): void;
  setKeySceneFrames(frames: KeyScene["referenceFrames"]): void;
  clearKeyScene(): void;
  addLookbookFrames(sceneNumber: number, paths: string[]): void;
  getLookbookFrames(sceneNumber: number): string[];
  setProductionLookResults(results: Record<string, string>): void;

  /** All below take a scene's key, `scene-<n>`, and write the continuity to disk at once. */
  getSceneContinuity(key: string): SceneContinuityRecord | null;
  setSceneContinuity(key: string, patch: SceneContinuityRecord): void;
  /** Answers the new opening frame's id. */
  addAnchorFrame(key: string, imagePath: string, makeActive?: boolean): string;
  addMissingAnchorFramesFromDisk(key: string, paths: string[]): void;
  removeAnchorFrame(key: string, anchorId: string): void;
  setActiveAnchorFrameId(key: string, anchorId: string): void;
  setOpeningFramePinnedId(key: string, anchorId: string | null): void;
  setReferenceTake(key: string, take: ReferenceTake): void;
  clearReferenceTake(key: string): void;
  addStoryboardToActiveAnchor(key: string, storyboard: Storyboard): void;
  /** Both change the storyboard of the opening frame in use, unless another frame is named. */
  updateActiveStoryboardFrame(key: string, frameIndex: number, imagePath: string, anchorId?: string): void;
  removeStoryboardFrame(key: string, position: number, anchorId?: string): void;
  setActiveStoryboardNotes(key: string, notes: string): void;
  setActiveStoryboardSkip(key: string, skip: boolean): void;
  setActiveStoryboardIndex(key: string, anchorId: string, index: number): void;
  setSkipOpeningFrame(key: string, skip: boolean): void;
  setSkipLocationImage(key: string, skip: boolean): void;
  setSkipStoryboard(key: string, skip: boolean): void;
  setKeyFrameDescription(key: string, description: string): void;
  setDirectorNotes(key: string, notes: string): void;
  setSceneDurationSecs(key: string, seconds: number): void;
  selectSceneRenderModel(key: string, engine: RenderEngine): void;
  updateSceneRenderSettings(key: string, engine: RenderEngine, settings: Record<string, unknown>): void;
}

export interface CurrentProject extends OpenFilm {
  name: string;
  createdAt: string;
  modifiedAt: string;
  settings: ProjectSettings;
}

export type AppMode = "write" | "render" | "direct" | "cast" | "edit" | "compose" | "feedback";

const appModeKey = "qvtr_last_app_mode";

export const useProjectStore = createStore<ProjectStore>((set, get) => {
  /** Changes one scene's record; tells whether that made a difference. */
  function changeScene(
    key: string,
    change: (scene: SceneContinuityRecord | undefined) => SceneContinuityRecord | undefined,
  ): boolean {
    const { sceneContinuity } = get();
    const scene = change(sceneContinuity[key]);
    if (storedAlike(sceneContinuity[key], scene)) return false;
    set({ sceneContinuity: { ...sceneContinuity, [key]: scene! } });
    return true;
  }

  const saveContinuity = () => sendToFilm("saveSceneContinuity", () => get().sceneContinuity);

  const changeAndSave = (...change: Parameters<typeof changeScene>) => {
    changeScene(...change);
    saveContinuity();
  };

  return {
    currentProject: {
      ...freshProject({ id: "default-project", path: null }, "Untitled Project"),
      settings: defaultStyleSettings,
    },
    isLeftPanelOpen: true,
    isRightPanelOpen: true,
    appMode: (readLocal(appModeKey) || "write") as AppMode,
    selectedSceneNumber: null,
    contentMode: "live-action",
    animationStyleId: null,
    customAnimationStyle: null,
    keyScene: null,
    lookbookFrames: {},
    sceneContinuity: {},
    productionLookResults: {},
    productionLookVersion: 0,
    selectedVideoModel: defaultVideoModel,
    sceneRenderModel: defaultVideoModel,
    worldBuilder: null,

    beginFilm(name = "Untitled Project", path = null) {
      const film = { id: newFilmId(), path };
      settleFilm(film);
      set({ currentProject: freshProject(film, name) });
    },
    enterFilm: (path, name) => set({ currentProject: freshProject({ id: idOfFilmAt(path), path }, name) }),
    moveFilm(path, name) {
      const { currentProject } = get();
      if (!currentProject) return;
      const moved = patched(currentProject, { path, name });
      settleFilm(moved);
      set({ currentProject: moved });
    },

    setAppMode(appMode) {
      set({ appMode });
      writeLocal(appModeKey, appMode);
      fireWindowEvent("tab_changed", { tab: appMode });
    },
    toggleLeftPanel() {
      const isLeftPanelOpen = !get().isLeftPanelOpen;
      set({ isLeftPanelOpen });
      if (isLeftPanelOpen) fireWindowEvent("left_panel_opened");
    },
    toggleRightPanel: () => set({ isRightPanelOpen: !get().isRightPanelOpen }),
    setSelectedScene: (selectedSceneNumber) => set({ selectedSceneNumber }),
    setProject: (currentProject) => set({ currentProject }),
    updateSettings(patch) {
      const { currentProject } = get();
      if (!currentProject) return;
      const settings = patched(currentProject.settings, patch);
      if (settings === currentProject.settings) return;
      set({ currentProject: { ...currentProject, settings, modifiedAt: now() } });
    },
    setContentMode(contentMode) {
      set({
        contentMode,
        ...(contentMode === "live-action" && { animationStyleId: null, customAnimationStyle: null }),
      });
      fireWindowEvent("production_style_set", { styleValue: contentMode });
    },
    setAnimationStyle(animationStyleId) {
      set({ animationStyleId });
      fireWindowEvent("production_style_set", { styleValue: animationStyleId });
    },
    setCustomAnimationStyle: (customAnimationStyle) => set({ customAnimationStyle }),
    setSelectedVideoModel: (selectedVideoModel) => set({ selectedVideoModel }),
    setSceneRenderModel: (sceneRenderModel) => set({ sceneRenderModel }),
    setWorldBuilder: (worldBuilder) => set({ worldBuilder }),
    updateWorldBuilder: (patch) =>
      set(({ worldBuilder }) => ({ worldBuilder: patched(worldBuilder ?? untrainedWorld, patch) })),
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
    setProductionLookResults: (productionLookResults) =>
      set(({ productionLookVersion }) => ({
        productionLookResults,
        productionLookVersion: productionLookVersion + 1,
      })),

    getSceneContinuity: (key) => get().sceneContinuity[key] ?? null,
    setSceneContinuity(key, patch) {
      if (changeScene(key, (scene) => mergeScene(scene, patch))) saveContinuity();
    },
    addAnchorFrame(key, imagePath, makeActive = true) {
      const anchor = newAnchor(imagePath);
      changeAndSave(key, (scene) => addAnchor(scene, anchor, makeActive));
      return anchor.id;
    },
    addMissingAnchorFramesFromDisk(key, paths) {
      if (changeScene(key, (scene) => addMissingAnchors(scene, paths))) saveContinuity();
    },
    removeAnchorFrame: (key, anchorId) => changeAndSave(key, (scene) => removeAnchor(scene, anchorId)),
    setActiveAnchorFrameId: (key, activeAnchorFrameId) =>
      changeAndSave(key, (scene) => setInExisting(scene, { activeAnchorFrameId })),
    setOpeningFramePinnedId: (key, openingFramePinnedId) =>
      changeAndSave(key, (scene) => setInBlank(scene, { openingFramePinnedId })),
    setReferenceTake: (key, referenceTake) =>
      changeAndSave(key, (scene) => setInBlank(scene, { referenceTake })),
    clearReferenceTake: (key) => changeAndSave(key, (scene) => setInExisting(scene, { referenceTake: null })),
    addStoryboardToActiveAnchor: (key, storyboard) =>
      changeAndSave(key, (scene) => addStoryboard(scene, storyboard)),
    updateActiveStoryboardFrame: (key, frameIndex, imagePath, anchorId) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, anchorId ?? scene?.activeAnchorFrameId, (storyboard) =>
          replaceStoryboardFrame(storyboard, frameIndex, imagePath),
        ),
      ),
    removeStoryboardFrame: (key, position, anchorId) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, anchorId ?? scene?.activeAnchorFrameId, (storyboard) =>
          removeStoryboardFrame(storyboard, position),
        ),
      ),
    setActiveStoryboardNotes: (key, notes) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, scene?.activeAnchorFrameId, (storyboard) => ({ ...storyboard, notes })),
      ),
    setActiveStoryboardSkip: (key, skip) => changeAndSave(key, (scene) => skipStoryboard(scene, skip)),
    setActiveStoryboardIndex: (key, anchorId, activeStoryboardIndex) =>
      changeAndSave(key, (scene) =>
        changeAnchor(scene, anchorId, (anchor) => ({ ...anchor, activeStoryboardIndex })),
      ),
    setSkipOpeningFrame: (key, skipOpeningFrame) =>
      changeAndSave(key, (scene) => setInBlank(scene, { skipOpeningFrame })),
    setSkipLocationImage: (key, skipLocationImage) =>
      changeAndSave(key, (scene) => setInBlank(scene, { skipLocationImage })),
    setSkipStoryboard: (key, skipStoryboard) =>
      changeAndSave(key, (scene) => setInBlank(scene, { skipStoryboard })),
    setKeyFrameDescription: (key, keyFrameDescription) =>
      changeAndSave(key, (scene) => setInEmpty(scene, { keyFrameDescription })),
    setDirectorNotes: (key, directorNotes) =>
      changeAndSave(key, (scene) => setInEmpty(scene, { directorNotes })),
    setSceneDurationSecs: (key, sceneDurationSecs) =>
      changeAndSave(key, (scene) => setInEmpty(scene, { sceneDurationSecs })),
    selectSceneRenderModel: (key, engine) =>
      changeAndSave(key, (scene) => withRenderEngine(setInBlank(scene, {}), engine)),
    updateSceneRenderSettings: (key, engine, settings) =>
      changeAndSave(key, (scene) => withRenderSettings(setInBlank(scene, {}), engine, settings)),
  };
});

followOpenFilm(() => useProjectStore.getState().currentProject);

/** The look of the film as it is stored: the settings, and what stands beside them in the store. */
export function filmSettings(): ProjectSettings {
  const { currentProject, contentMode, animationStyleId, customAnimationStyle, selectedVideoModel } =
    useProjectStore.getState();
  return {
    ...currentProject?.settings,
    contentMode,
    animationStyleId,
    customAnimationStyle,
    selectedVideoModel,
  };
}

/** Writes the look of the film to disk at once. */
export function saveStylesNow(): void {
  sendToFilm("saveStylesImmediately", filmSettings);
}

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
