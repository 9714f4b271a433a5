import type { KlingModel } from "./requests.ts";

/** The longest prompt of a clip that has no shots of its own. */
export const maxClipPrompt = 2500;
/** What Kling films in one go. */
export const maxShots = 6;
export const maxSeconds = 15;
/** A shorter shot is filmed for as long. */
export const minShotSeconds = 3;

export function maxSecondsOn(model: KlingModel = "o3-pro"): number {
  return model === "o3-pro" ? maxSeconds : 10;
}

/** The older models are shown no faces: prompts describe who is seen. */
export function takesFaces(model: KlingModel = "o3-pro"): boolean {
  return model === "o3-pro";
}

/** What a clip is ordered with: the older models know two lengths. */
export function orderedSeconds(seconds: number, model: KlingModel = "o3-pro"): number {
  return model === "o3-pro" ? seconds : seconds > 5 ? 10 : 5;
}
