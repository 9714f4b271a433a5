import fs from "node:fs";
import path from "node:path";
import type { GenerateVideosParameters, GenerateVideosSource, Video } from "@google/genai";

/** What Google's video models are called and what they are sent. */

export const veoFastModel = "veo-3.1-fast-generate-preview";
const veoStandardModel = "veo-3.1-generate-preview";

/** Every clip has so many seconds. */
export const veoClipSeconds = 8;

export type VeoRequest = Pick<GenerateVideosParameters, "model" | "config"> & {
  source: GenerateVideosSource;
};

/** The fast model, unless it is exactly refused. */
export function veoModel(useFastModel?: boolean): string {
  return useFastModel === false ? veoStandardModel : veoFastModel;
}

/** `image` becomes the first frame. Veo films upright or lying down, whatever the film's `aspect`. */
export function newClip(model: string, prompt: string, image?: string | null, aspect?: string): VeoRequest {
  return {
    model,
    source: { prompt, ...(image && { image: firstFrame(image) }) },
    config: {
      aspectRatio: aspect === "9:16" ? aspect : "16:9",
      numberOfVideos: 1,
      durationSeconds: veoClipSeconds,
    },
  };
}

/** Goes on where a clip of Veo's own ended. */
export function extension(model: string, prompt: string, video?: Video): VeoRequest {
  return { model, source: { prompt, video } };
}

function firstFrame(file: string) {
  const mimeType = /\.jpe?g$/i.test(file) ? "image/jpeg" : "image/png";
  console.log(`[veo] Image attached: ${path.basename(file)} (${mimeType})`);
  return { imageBytes: fs.readFileSync(file, "base64"), mimeType };
}
