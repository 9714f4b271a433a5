import type { StateCreator } from "zustand";
import type {
  ReferenceTake,
  RenderEngine,
  SceneContinuity,
  SceneContinuityRecord,
  Storyboard,
} from "../../../common/continuity.ts";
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
} from "../../../common/continuity-changes.ts";
import { isSame } from "../../../common/records.ts";
import { withRenderEngine, withRenderSettings } from "../../../common/video-models.ts";
import type { ProjectStore } from "../project.ts";
import { sendToFilm } from "../send-to-film.ts";

/** What is fixed about each scene. */
export interface ContinuitySlice {
  sceneContinuity: SceneContinuity;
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

export const continuitySlice: StateCreator<ProjectStore, [], [], ContinuitySlice> = (set, get) => {
  /** Changes one scene's record; tells whether that made a difference. */
  function changeScene(
    key: string,
    change: (scene: SceneContinuityRecord | undefined) => SceneContinuityRecord | undefined,
  ): boolean {
    const { sceneContinuity } = get();
    const scene = change(sceneContinuity[key]);
    if (isSame(sceneContinuity[key], scene)) return false;
    set({ sceneContinuity: { ...sceneContinuity, [key]: scene! } });
    return true;
  }

  const saveContinuity = () => sendToFilm("saveSceneContinuity", () => get().sceneContinuity);

  const changeAndSave = (...change: Parameters<typeof changeScene>) => {
    changeScene(...change);
    saveContinuity();
  };

  return {
    sceneContinuity: {},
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
};
