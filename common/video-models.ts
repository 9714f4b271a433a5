import type { RenderEngine, SceneContinuityRecord } from "./continuity.ts";
import {
  type MarkupConfig,
  markupMultiplier,
  providerCostTable,
  type RenderCostRequest,
  renderCost,
} from "./prices.ts";

export interface VideoModel {
  label: string;
  description: string;
  badge: string;
  provider: "seedance" | "kling" | "veo";
  /** US dollars, without the markup. */
  costPerSecond: number;
  /** Kept for pickup shots; scenes are not offered it. */
  pickupOnly?: true;
}

/** The video models in the order in which they are offered. */
export const videoModels: Readonly<Record<string, VideoModel>> = {
  "seedance-2.0": {
    label: "Ultra",
    description: "Seedance 2.0 — next-generation AI cinema. Highest fidelity, native audio.",
    badge: "🌟 Ultra",
    provider: "seedance",
    costPerSecond: providerCostTable.seedance.perSecond,
  },
  "kling-o3-pro": {
    label: "Premium",
    description: "Kling 3.0 Pro — most realistic and consistent. Best for final renders.",
    badge: "⭐ Premium",
    provider: "kling",
    costPerSecond: providerCostTable.kling.o3ProWithAudio,
  },
  "kling-2.6-pro": {
    label: "Great",
    description: "Kling 2.6 Pro — excellent quality with native audio. Great for most scenes.",
    badge: "✨ Great",
    provider: "kling",
    costPerSecond: providerCostTable.kling.v26Pro,
  },
  "veo-3-fast": {
    label: "Different",
    description:
      "Gemini Omni Flash — a completely different AI engine. Different look, great for testing angles and style.",
    badge: "🎭 Different",
    provider: "veo",
    costPerSecond: providerCostTable.veo.perSecond,
  },
  "kling-2.5-turbo": {
    label: "Silent",
    description: "Kling 2.5 Turbo — fastest and cheapest. No audio. Great for blocking tests.",
    badge: "🔇 Silent",
    provider: "kling",
    costPerSecond: providerCostTable.kling.v25Turbo,
    pickupOnly: true,
  },
};

export const defaultVideoModel = "kling-o3-pro";

/** The Kling models that a scene's engine picker lists. */
export const selectableKlingModels: readonly string[] = ["kling-o3-pro"];

/** The engines a scene can be given. */
export const renderEngines: readonly RenderEngine[] = ["kling", "seedance25"];

/** The model with this id, or the default one when the catalogue has none. */
export function videoModel(id: string | null | undefined): VideoModel {
  return (Object.hasOwn(videoModels, id ?? "") ? videoModels[id!] : videoModels[defaultVideoModel])!;
}

/** "Kling 3.0 Pro". Each description begins with it. */
export function modelName(id: string): string {
  return id === seedance25 ? "Seedance 2.5" : videoModel(id).description.split(" — ")[0]!;
}

/** An engine of its own, which the catalogue doesn't offer. */
export const seedance25 = "seedance-2.5";

/** Which model a service means by its own name for it: "fal-ai/kling-video/v2.6/pro/text-to-video". */
export function modelIdOf(name: string): string | undefined {
  return Object.hasOwn(videoModels, name) ? name : namedByServices.find(([part]) => name.includes(part))?.[1];
}

const namedByServices = [
  ["seedance-2.5", seedance25],
  ["seedance", "seedance-2.0"],
  ["kling-video/v3", "kling-o3-pro"],
  ["kling-video/v2.6", "kling-2.6-pro"],
  ["kling-video/v2.5-turbo", "kling-2.5-turbo"],
  ["omni-flash", "veo-3-fast"],
  ["veo", "veo-3-fast"],
] as const;

/** US dollars for a single clip, as an audition or a pickup shot is one, the markup included. */
export function clipCost(modelId: string, seconds: number, markup: MarkupConfig): number {
  const { costPerSecond, provider } = videoModel(modelId);
  return seconds * costPerSecond * markupMultiplier(markup, provider);
}

/** What it did cost to film so many seconds, for the record of a take. What only pickup shots are offered costs what they
 *  were agreed to for, with sound or without. */
export function filmedCost(filmed: RenderCostRequest, markup: MarkupConfig): number {
  const { videoModel = "", sceneDurationSecs } = filmed;
  if (!/^(kling-2|veo)/.test(videoModel)) return renderCost(filmed, markup).estimatedCost;
  return Math.round(100 * clipCost(videoModel, sceneDurationSecs, markup)) / 100;
}

type Scene = SceneContinuityRecord | null | undefined;

function getSceneRenderEngine(scene: Scene): RenderEngine {
  return scene?.renderModel ?? "kling";
}

export function resolveSceneRenderEngine(
  scene: Scene,
  videoModelId: string,
): { engine: "seedance25"; settings: Record<string, unknown> } | { engine: "kling"; videoModel: string } {
  return getSceneRenderEngine(scene) === "seedance25"
    ? { engine: "seedance25", settings: scene?.renderSettings?.seedance25 ?? {} }
    : { engine: "kling", videoModel: videoModelId };
}

export function withRenderEngine(
  scene: SceneContinuityRecord,
  renderModel: RenderEngine,
): SceneContinuityRecord {
  return { ...scene, renderModel };
}

/** Lays settings over those the scene has for one engine; the other engines keep theirs. */
export function withRenderSettings(
  scene: SceneContinuityRecord,
  engine: RenderEngine,
  settings: Record<string, unknown>,
): SceneContinuityRecord {
  const { renderSettings } = scene;
  return {
    ...scene,
    renderSettings: { ...renderSettings, [engine]: { ...renderSettings?.[engine], ...settings } },
  };
}
