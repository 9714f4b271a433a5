import type { VideoModel } from "../video-models.ts";

/** What a video engine can take, how it films a long scene, and what keeps the cast recognisable on it. */
export interface VideoEngineCapabilities {
  provider: VideoModel["provider"];
  accepts: {
    /** A pool of reference pictures beside the prompt. */
    referencePool: boolean;
    /** Reference pictures of photoreal people. */
    humanRefImages: boolean;
    openingFrameAnchor: boolean;
    /** A last frame beside the first. */
    endFrameBracket: boolean;
    /** How far its own sound and speech can be relied on. */
    nativeAudio: "reliable" | "flaky" | "none";
  };
  segmenting: { maxSegmentSecs: number; chaining: ChainStrategy };
  anchorPolicy: AnchorPolicy;
}

/** What ties the segments of a scene together: the same reference pictures for each, or the last frame of the
 *  segment before. */
export type ChainStrategy = "reference-pool" | "anchor-chain";

export interface AnchorPolicy {
  /** Whether the actors' faces travel as elements of their own or only in the opening frame. */
  identityCarrier: "elements" | "anchor";
  /** Framing of an opening frame that is composed for the engine. */
  defaultFraming: "director-choice" | "group-medium-wide";
  includeAllPresentActors: boolean;
  hiResAnchor: boolean;
}

const facesInAnchor: AnchorPolicy = {
  identityCarrier: "anchor",
  defaultFraming: "director-choice",
  includeAllPresentActors: false,
  hiResAnchor: false,
};

const onlyOpeningFrame: VideoEngineCapabilities["accepts"] = {
  referencePool: false,
  humanRefImages: false,
  openingFrameAnchor: true,
  endFrameBracket: false,
  nativeAudio: "reliable",
};

const klingO3Pro: VideoEngineCapabilities = {
  provider: "kling",
  accepts: { ...onlyOpeningFrame, referencePool: true, humanRefImages: true },
  segmenting: { maxSegmentSecs: 15, chaining: "reference-pool" },
  anchorPolicy: { ...facesInAnchor, identityCarrier: "elements" },
};

/** By the ids of the model catalogue. */
const videoEngineCapabilities: Readonly<Record<string, VideoEngineCapabilities>> = {
  "kling-o3-pro": klingO3Pro,
  "seedance-2.0": {
    provider: "seedance",
    accepts: { ...onlyOpeningFrame, referencePool: true, endFrameBracket: true, nativeAudio: "flaky" },
    segmenting: { maxSegmentSecs: 15, chaining: "reference-pool" },
    anchorPolicy: {
      identityCarrier: "anchor",
      defaultFraming: "group-medium-wide",
      includeAllPresentActors: true,
      hiResAnchor: true,
    },
  },
  "kling-2.6-pro": {
    provider: "kling",
    accepts: onlyOpeningFrame,
    segmenting: { maxSegmentSecs: 10, chaining: "anchor-chain" },
    anchorPolicy: facesInAnchor,
  },
  "veo-3-fast": {
    provider: "veo",
    accepts: onlyOpeningFrame,
    segmenting: { maxSegmentSecs: 8, chaining: "anchor-chain" },
    anchorPolicy: facesInAnchor,
  },
  "kling-2.5-turbo": {
    provider: "kling",
    accepts: { ...onlyOpeningFrame, nativeAudio: "none" },
    segmenting: { maxSegmentSecs: 10, chaining: "anchor-chain" },
    anchorPolicy: facesInAnchor,
  },
};

export interface VideoModelPolicy {
  useReferencePool: boolean;
  chainStrategy: ChainStrategy;
  showReferencePoolInputs: boolean;
  /** Whether an exact first and last frame can be chosen. */
  showExactFramesToggle: boolean;
  anchorPolicy: AnchorPolicy;
  maxSegmentSecs: number;
}

/** What a film of this kind can use of a model. Some engines take reference pictures of drawn characters but not
 *  of people. An unknown model is treated as the default one. */
export function videoModelPolicy(modelId: string, contentMode = "live-action"): VideoModelPolicy {
  const engine =
    (Object.hasOwn(videoEngineCapabilities, modelId) && videoEngineCapabilities[modelId]) || klingO3Pro;
  const { accepts, segmenting, anchorPolicy } = engine;
  const useReferencePool = accepts.referencePool && (contentMode === "animation" || accepts.humanRefImages);
  return {
    useReferencePool,
    chainStrategy: useReferencePool ? segmenting.chaining : "anchor-chain",
    showReferencePoolInputs: useReferencePool,
    showExactFramesToggle: accepts.endFrameBracket,
    anchorPolicy,
    maxSegmentSecs: segmenting.maxSegmentSecs,
  };
}
