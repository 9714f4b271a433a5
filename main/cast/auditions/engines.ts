import { auditionModel } from "../../../common/cast/audition-model.ts";
import { maxKlingElements } from "../../services/kling/elements.ts";
import { maxSecondsOn } from "../../services/kling/limits.ts";
import type { KlingModel } from "../../services/kling/requests.ts";
import { omniClipSeconds } from "../../services/omni/requests.ts";

/** What films an audition. */
export interface AuditionEngine {
  /** What the user reads while it films. */
  label: string;
  /** Absent where another model films. */
  klingModel?: KlingModel;
  /** The longest tape. */
  seconds: number;
  /** How many actors it is shown by a picture of their own. */
  faces: number;
}

const engines: Record<string, AuditionEngine> = {
  "kling-o3-pro": {
    label: "Rendering with Kling 3.0 Pro…",
    klingModel: "o3-pro",
    seconds: maxSecondsOn("o3-pro"),
    faces: maxKlingElements,
  },
  "kling-2.6-pro": {
    label: "Rendering with Kling 2.6 Pro…",
    klingModel: "v2.6-pro",
    seconds: maxSecondsOn("v2.6-pro"),
    faces: 0,
  },
  "veo-3-fast": { label: "Rendering with Gemini Omni Flash…", seconds: omniClipSeconds, faces: 0 },
};

/** By the film's video model. */
export function auditionEngine(videoModel: string): AuditionEngine {
  return engines[auditionModel(videoModel)]!;
}
