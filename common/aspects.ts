/** Frame sizes by the aspect of a film. The tables look alike and differ on purpose: each service has its own idea of
 *  a shape. */

export interface FrameSize {
  width: number;
  height: number;
}

type FrameSizes = Readonly<Record<string, FrameSize>>;

/** Stills that are painted for a film, once they have arrived. */
export const stillFrameSizes: FrameSizes = {
  "16:9": { width: 1280, height: 720 },
  "9:16": { width: 720, height: 1280 },
  "1:1": { width: 720, height: 720 },
  "4:3": { width: 960, height: 720 },
  "2.39:1": { width: 1280, height: 534 },
  "1.85:1": { width: 1280, height: 692 },
};

/** Stills that are only padded for a video model. */
export const paddedStillSizes: FrameSizes = {
  "16:9": { width: 1280, height: 720 },
  "9:16": { width: 720, height: 1280 },
  "1:1": { width: 960, height: 960 },
  "4:3": { width: 1024, height: 768 },
  "2.39:1": { width: 1280, height: 534 },
  "1.85:1": { width: 1280, height: 692 },
};

/** What the picture models of the model host are asked for: a size, or their own name for a shape. */
export type FalImageSize =
  FrameSize | "square_hd" | "square" | "portrait_4_3" | "portrait_16_9" | "landscape_4_3" | "landscape_16_9";

const falImageSizes: Readonly<Record<string, FalImageSize>> = {
  "16:9": "landscape_16_9",
  "9:16": "portrait_16_9",
  "1:1": "square_hd",
  "4:3": "landscape_4_3",
  "2.39:1": { width: 1280, height: 534 },
  "1.85:1": { width: 1280, height: 692 },
};

export function falImageSize(aspect = "16:9"): FalImageSize {
  return falImageSizes[aspect] ?? "landscape_16_9";
}

/** The larger pictures from which scenes are filmed: places and opening frames. */
export const falHiResImageSizes: FrameSizes = {
  "16:9": { width: 1792, height: 1008 },
  "9:16": { width: 1008, height: 1792 },
  "1:1": { width: 1344, height: 1344 },
  "4:3": { width: 1600, height: 1200 },
  "2.39:1": { width: 1920, height: 800 },
  "1.85:1": { width: 1920, height: 1040 },
};

/** The shapes that Kling films. Wider films are framed in its widest. */
export function klingAspectRatio(aspect = "16:9"): string {
  return ["9:16", "1:1", "4:3"].includes(aspect) ? aspect : "16:9";
}

export type SeedanceResolution = "480p" | "720p";
export type SeedanceAspect = "21:9" | "16:9" | "4:3" | "1:1" | "3:4" | "9:16";

/** What Seedance 2.5 films. */
export const seedanceFrameSizes: Readonly<
  Record<SeedanceAspect, Record<SeedanceResolution, readonly [width: number, height: number]>>
> = {
  "21:9": { "480p": [992, 432], "720p": [1470, 630] },
  "16:9": { "480p": [864, 496], "720p": [1280, 720] },
  "4:3": { "480p": [752, 560], "720p": [1112, 834] },
  "1:1": { "480p": [640, 640], "720p": [960, 960] },
  "3:4": { "480p": [560, 752], "720p": [834, 1112] },
  "9:16": { "480p": [496, 864], "720p": [720, 1280] },
};
