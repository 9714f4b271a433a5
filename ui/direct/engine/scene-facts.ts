import { sceneKey } from "../../../common/continuity.ts";
import {
  chooseSceneEngine,
  type SceneEngineChoice,
  sceneCost,
} from "../../../common/direct/engine-choice.ts";
import { getSceneElements, type SceneElement } from "../../../common/direct/scene-elements.ts";
import { askedLength, resolveSceneDuration } from "../../../common/direct/scene-length.ts";
import { useMarkup } from "../../stores/markup.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { takesOfCoverage } from "../render-price.ts";
import { useCoverage } from "../run/coverage-mode.tsx";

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
  const key = sceneKey(sceneNumber);
  // The rest of the scene's record changes with every letter of its direction.
  const renderModel = useProjectStore((state) => state.sceneContinuity[key]?.renderModel);
  const renderSettings = useProjectStore((state) => state.sceneContinuity[key]?.renderSettings);
  const contentMode = useProjectStore((state) => state.contentMode);
  const sceneRenderModel = useProjectStore((state) => state.sceneRenderModel);
  return chooseSceneEngine({ renderModel, renderSettings }, { contentMode, sceneRenderModel });
}

/** In US dollars: what ACTION will ask for this scene. */
export function useScenePrice(sceneNumber: number): number {
  const choice = useSceneEngine(sceneNumber);
  const seconds = askedLength(useSceneLength(sceneNumber));
  const aspect = useProjectStore((state) => state.currentProject?.settings.aspectRatio);
  const takes = useCoverage(sceneNumber).isOn ? takesOfCoverage : 1;
  return takes * sceneCost(choice, seconds, aspect, useMarkup()).estimatedCost;
}
