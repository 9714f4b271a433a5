import { priceMarkup, providerCostTable } from "./prices.ts";

/** What Seedance 2.5 films in one take, and what that costs. */

export const seedanceSingleTakeMaxSecs = 30;

export type SeedanceResolution = "480p" | "720p";
export type SeedanceAspect = "21:9" | "16:9" | "4:3" | "1:1" | "3:4" | "9:16";

/** Pixels of a frame. */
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

/** The shape in which Seedance 2.5 films a picture of this aspect. */
export function normalizeSeedanceAspect(aspect?: string | null): SeedanceAspect {
  const shape = aspect?.trim() ?? "";
  if (Object.hasOwn(seedanceFrameSizes, shape)) return shape as SeedanceAspect;
  if (["2.39:1", "2.40:1", "2.4:1", "2.35:1"].includes(shape)) return "21:9";
  return shape === "1.33:1" ? "4:3" : "16:9";
}

export interface SeedanceCostEstimate {
  tokens: number;
  /** US dollars: what the model host takes. */
  falCost: number;
  /** US dollars: what the user pays. */
  userCost: number;
}

export function estimateSeedanceCost(
  resolution: SeedanceResolution,
  aspect: string | null | undefined,
  seconds: number,
  markup = priceMarkup,
): SeedanceCostEstimate {
  const [width, height] = seedanceFrameSizes[normalizeSeedanceAspect(aspect)][resolution];
  const tokens = (width * height * seconds * 24) / 1024;
  const cost = (tokens / 1000) * providerCostTable.seedance.perThousandTokens;
  return {
    tokens: Math.round(tokens),
    falCost: Math.round(cost * 10_000) / 10_000,
    userCost: Math.round(cost * markup * 100) / 100,
  };
}
