import type { StateCreator } from "zustand";
import type {
  ReferenceTake,
  RenderEngine,
  SceneContinuity,
  SceneContinuityRecord,
  Storyboard,
} from "../../../common/continuity.ts";
import {
  addMissingOpeningFrames,
  addOpeningFrame,
  addStoryboard,
  changeOpeningFrame,
  changeStoryboard,
  mergeScene,
  newOpeningFrame,
  removeOpeningFrame,
  removeStoryboardFrame,
  replaceStoryboardFrame,
  setInBlank,
  setInEmpty,
  setInExisting,
  skipStoryboard,
} from "../../../common/continuity-changes.ts";
import { withoutPaintedStart } from "../../../common/direct/first-picture.ts";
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
  removeAnchorFrame(key: string, frameId: string): void;
  setActiveAnchorFrameId(key: string, frameId: string): void;
  setOpeningFramePinnedId(key: string, frameId: string | null): void;
  dropPaintedStart(key: string): void;
  setReferenceTake(key: string, take: ReferenceTake): void;
  clearReferenceTake(key: string): void;
  addStoryboardToActiveAnchor(key: string, storyboard: Storyboard): void;
  /** Both change the storyboard of the opening frame in use, unless another frame is named. */
  updateActiveStoryboardFrame(key: string, frameIndex: number, imagePath: string, frameId?: string): void;
  removeStoryboardFrame(key: string, position: number, frameId?: string): void;
  setActiveStoryboardNotes(key: string, notes: string): void;
  setActiveStoryboardSkip(key: string, skip: boolean): void;
  setActiveStoryboardIndex(key: string, frameId: string, index: number): void;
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
      const frame = newOpeningFrame(imagePath);
      changeAndSave(key, (scene) => addOpeningFrame(scene, frame, makeActive));
      return frame.id;
    },
    addMissingAnchorFramesFromDisk(key, paths) {
      if (changeScene(key, (scene) => addMissingOpeningFrames(scene, paths))) saveContinuity();
    },
    removeAnchorFrame: (key, frameId) => changeAndSave(key, (scene) => removeOpeningFrame(scene, frameId)),
    setActiveAnchorFrameId: (key, activeAnchorFrameId) =>
      changeAndSave(key, (scene) => setInExisting(scene, { activeAnchorFrameId })),
    setOpeningFramePinnedId: (key, openingFramePinnedId) =>
      changeAndSave(key, (scene) => setInBlank(scene, { openingFramePinnedId })),
    dropPaintedStart(key) {
      if (changeScene(key, withoutPaintedStart)) saveContinuity();
    },
    setReferenceTake: (key, referenceTake) =>
      changeAndSave(key, (scene) => setInBlank(scene, { referenceTake })),
    clearReferenceTake: (key) => changeAndSave(key, (scene) => setInExisting(scene, { referenceTake: null })),
    addStoryboardToActiveAnchor: (key, storyboard) =>
      changeAndSave(key, (scene) => addStoryboard(scene, storyboard)),
    updateActiveStoryboardFrame: (key, frameIndex, imagePath, frameId) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, frameId ?? scene?.activeAnchorFrameId, (storyboard) =>
          replaceStoryboardFrame(storyboard, frameIndex, imagePath),
        ),
      ),
    removeStoryboardFrame: (key, position, frameId) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, frameId ?? scene?.activeAnchorFrameId, (storyboard) =>
          removeStoryboardFrame(storyboard, position),
        ),
      ),
    setActiveStoryboardNotes: (key, notes) =>
      changeAndSave(key, (scene) =>
        changeStoryboard(scene, scene?.activeAnchorFrameId, (storyboard) => ({ ...storyboard, notes })),
      ),
    setActiveStoryboardSkip: (key, skip) => changeAndSave(key, (scene) => skipStoryboard(scene, skip)),
    setActiveStoryboardIndex: (key, frameId, activeStoryboardIndex) =>
      changeAndSave(key, (scene) =>
        changeOpeningFrame(scene, frameId, (frame) => ({ ...frame, activeStoryboardIndex })),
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
