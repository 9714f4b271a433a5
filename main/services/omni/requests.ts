import { videoModels } from "../../../common/video-models.ts";

/** What Google's video model at the model host is called and sent. It followed Veo, whose name films still have for it. */

const omniFlash = "google/gemini-omni-flash/v1.2";

/** Every clip has so many seconds. */
export const omniClipSeconds = videoModels["veo-3-fast"].segmenting.maxSegmentSecs;

export interface OmniRequest {
  endpoint: string;
  input: { prompt: string } & Record<string, unknown>;
}

const settings = { resolution: "720p", duration: omniClipSeconds };

/** `imageUrl` becomes the first frame. The model films upright or lying down, whatever the film's `aspect`. */
export function newClip(prompt: string, imageUrl?: string, aspect?: string): OmniRequest {
  const clip = { prompt, ...settings, aspect_ratio: aspect === "9:16" ? aspect : "16:9" };
  return imageUrl
    ? { endpoint: `${omniFlash}/image-to-video`, input: { ...clip, image_url: imageUrl } }
    : { endpoint: `${omniFlash}/text-to-video`, input: clip };
}

/** Goes on where a clip of the model's own ended. */
export function extension(prompt: string, videoUrl: string): OmniRequest {
  return { endpoint: `${omniFlash}/extend`, input: { prompt, ...settings, video_url: videoUrl } };
}
