import { type SeedanceAspect, type SeedanceResolution, seedanceFrameSizes } from "./aspects.ts";
import { type MarkupConfig, markupMultiplier, providerCostTable } from "./prices.ts";

/** What Seedance 2.5 films in one take, and what that costs. */

export const seedanceSingleTakeMaxSecs = 30;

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
  markup: MarkupConfig,
): SeedanceCostEstimate {
  const [width, height] = seedanceFrameSizes[normalizeSeedanceAspect(aspect)][resolution];
  const tokens = (width * height * seconds * 24) / 1024;
  const cost = (tokens / 1000) * providerCostTable.seedance.perThousandTokens;
  return {
    tokens: Math.round(tokens),
    falCost: Math.round(cost * 10_000) / 10_000,
    userCost: Math.round(cost * markupMultiplier(markup, "seedance") * 100) / 100,
  };
}
