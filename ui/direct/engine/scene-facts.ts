import { sceneKey } from "../../../common/continuity.ts";
import { chooseSceneEngine, type SceneEngineChoice } from "../../../common/direct/engine-choice.ts";
import { getSceneElements, type SceneElement } from "../../../common/direct/scene-elements.ts";
import { resolveSceneDuration } from "../../../common/direct/scene-length.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";

/** What a scene's card and the room follow of it. */

export function useSceneElements(sceneNumber: number): readonly SceneElement[] {
  return useScreenplayStore((state) => getSceneElements(state.screenplayJSON, sceneNumber));
}

/** Seconds. */
export function useSceneLength(sceneNumber: number): number {
  const chosen = useProjectStore((state) => state.sceneContinuity[sceneKey(sceneNumber)]?.sceneDurationSecs);
  return useScreenplayStore((state) =>
    resolveSceneDuration(chosen, getSceneElements(state.screenplayJSON, sceneNumber)),
  );
}

export function useSceneEngine(sceneNumber: number): SceneEngineChoice {
  const scene = useProjectStore((state) => state.sceneContinuity[sceneKey(sceneNumber)]);
  const contentMode = useProjectStore((state) => state.contentMode);
  const sceneRenderModel = useProjectStore((state) => state.sceneRenderModel);
  return chooseSceneEngine(scene, { contentMode, sceneRenderModel });
}
