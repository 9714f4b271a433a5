import type { RenderEngine, SceneContinuityRecord } from "../continuity.ts";
import type { MarkupConfig } from "../prices.ts";
import { estimateSeedanceCost } from "../seedance.ts";
import { defaultVideoModel, resolveSceneRenderEngine } from "../video-models.ts";
import type { SeedanceSettings } from "./request.ts";

/** What films a scene. */
export type SceneEngineChoice =
  { engine: "kling"; videoModel: string } | { engine: "seedance25"; seedanceSettings: SeedanceSettings };

/** The one answer to what films a scene: its price, its buttons and its notes go by it. A scene may remember Seedance 2.5
 *  from when the film was an animation; live action is filmed by Kling. */
export function chooseSceneEngine(
  scene: SceneContinuityRecord | null | undefined,
  film: { contentMode?: string; sceneRenderModel?: string },
): SceneEngineChoice {
  const videoModel = film.sceneRenderModel || defaultVideoModel;
  const chosen = resolveSceneRenderEngine(scene, videoModel);
  return chosen.engine === "seedance25" && isSeedanceAvailable(film.contentMode)
    ? { engine: "seedance25", seedanceSettings: chosen.settings }
    : { engine: "kling", videoModel };
}

export function isSeedanceAvailable(contentMode?: string): boolean {
  return contentMode === "animation";
}

/** As the buttons call them. */
export const engineLabels: Record<RenderEngine, string> = {
  kling: "⭐ Kling 3",
  seedance25: "🌟 Seedance 2.5",
};

/** US dollars that a scene costs on Seedance 2.5, the markup included. */
export function estimateSeedanceSceneCost(
  { resolution = "720p", aspectRatio }: SeedanceSettings,
  filmAspect: string | undefined,
  seconds: number,
  markup: MarkupConfig,
): number {
  return estimateSeedanceCost(resolution, aspectRatio || filmAspect, seconds, markup).userCost;
}
