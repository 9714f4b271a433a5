import { videoModelPolicy } from "../direct/engines.ts";
import { defaultVideoModel } from "../video-models.ts";

/** What films an audition in the chosen quality. Seedance refuses pictures of people, so the best one after it does. */
export function auditionModel(quality: string): string {
  return ["kling-2.6-pro", "veo-3-fast"].includes(quality) ? quality : defaultVideoModel;
}

/** The longest tape of a model, which is what an audition costs at most. */
export function longestAudition(model: string): number {
  return videoModelPolicy(model).maxSegmentSecs;
}
