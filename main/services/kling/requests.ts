import type { KlingElement } from "./elements.ts";
import { joinShotPrompts } from "./shot-prompt.ts";

/** What Kling's models are called and what they are sent. */

export type KlingModel = "o3-pro" | "v2.6-pro" | "v2.5-turbo";

const endpoints: Record<KlingModel, { fromImage: string; fromText: string }> = {
  "o3-pro": {
    fromImage: "fal-ai/kling-video/v3/pro/image-to-video",
    fromText: "fal-ai/kling-video/v3/pro/text-to-video",
  },
  "v2.6-pro": {
    fromImage: "fal-ai/kling-video/v2.6/pro/image-to-video",
    fromText: "fal-ai/kling-video/v2.6/pro/text-to-video",
  },
  "v2.5-turbo": {
    fromImage: "fal-ai/kling-video/v2.5-turbo/standard/image-to-video",
    fromText: "fal-ai/kling-video/v2.5-turbo/pro/text-to-video",
  },
};

export const restyleEndpoint = "fal-ai/kling-video/o3/pro/video-to-video/edit";

export function klingEndpointFor(model: KlingModel = "o3-pro", withImage = false): string {
  const { fromImage, fromText } = endpoints[model] ?? endpoints["o3-pro"];
  return withImage ? fromImage : fromText;
}

export interface KlingRenderSettings {
  /** Seconds. */
  duration: number;
  aspectRatio: string;
  /** Kling makes its own sound and speech. */
  generateAudio: boolean;
  negativePrompt?: string;
  cfgScale?: number;
}

/** Of a clip whose shots have their own lengths. */
type ShotSettings = Omit<KlingRenderSettings, "duration">;

export interface FittedShot {
  prompt: string;
  /** Whole seconds. */
  seconds: number;
}

export function singleClipInput(
  model: KlingModel,
  prompt: string,
  settings: KlingRenderSettings,
  imageUrl?: string,
) {
  const longest = model === "o3-pro" && settings.duration >= 12;
  return {
    prompt,
    duration: longest ? "15" : settings.duration >= 8 ? "10" : "5",
    ...sharedFields(model, settings, imageUrl),
  };
}

export function multiShotInput(
  model: KlingModel,
  shots: FittedShot[],
  settings: ShotSettings,
  imageUrl?: string,
  elements: KlingElement[] = [],
) {
  if (model === "v2.6-pro") {
    const seconds = shots.reduce((sum, shot) => sum + shot.seconds, 0);
    return singleShotInput(model, { prompt: joinShotPrompts(shots), seconds }, settings, imageUrl);
  }
  return {
    multi_prompt: shots.map(({ prompt, seconds }) => ({ prompt, duration: String(seconds) })),
    shot_type: "customize",
    ...sharedFields(model, settings, imageUrl),
    ...elementFields(model, elements),
  };
}

/** A clip of one shot, as near to its length as the model comes. */
export function singleShotInput(
  model: KlingModel,
  { prompt, seconds }: FittedShot,
  settings: ShotSettings,
  imageUrl?: string,
  elements: KlingElement[] = [],
) {
  const length = model === "v2.6-pro" ? (seconds <= 5 ? 5 : 10) : Math.min(15, Math.max(5, seconds));
  return {
    prompt,
    duration: String(length),
    ...sharedFields(model, settings, imageUrl),
    ...elementFields(model, elements),
  };
}

function elementFields(model: KlingModel, elements: KlingElement[]) {
  if (elements.length === 0 || model === "v2.6-pro") return {};
  return {
    elements: elements.map(({ imageUrl, frontalUrl, refUrls }) => ({
      frontal_image_url: frontalUrl || imageUrl,
      reference_image_urls: refUrls?.length ? refUrls : [imageUrl],
    })),
  };
}

function sharedFields(
  model: KlingModel,
  { aspectRatio, generateAudio, negativePrompt, cfgScale }: ShotSettings,
  imageUrl?: string,
) {
  return {
    aspect_ratio: aspectRatio,
    generate_audio: generateAudio,
    ...(negativePrompt && { negative_prompt: negativePrompt }),
    ...(cfgScale !== undefined && model !== "v2.6-pro" && { cfg_scale: cfgScale }),
    // The models differ in what they call their first frame, and pass over the name they don't know.
    ...(imageUrl && { image_url: imageUrl, start_image_url: imageUrl }),
  };
}

export function restyleInput(videoUrl: string, prompt: string, seconds: number, aspectRatio: string) {
  return {
    video_url: videoUrl,
    prompt,
    strength: 0.7,
    duration: Math.min(15, Math.max(5, seconds)),
    aspect_ratio: aspectRatio,
  };
}
