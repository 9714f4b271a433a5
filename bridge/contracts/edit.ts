import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** What the cut asks of the main process. */
export interface EditContracts {
  "kling:restyle-clip": Contract<RestyleRequest, Result<{ videoPath: string }>>;
}

/** Nothing is told yet. */
export type EditEvents = Record<never, never>;

export interface RestyleRequest {
  /** The clip to film again. */
  videoPath: string;
  prompt: string;
  /** Seconds, 5 to 15. */
  duration: number;
  aspectRatio: "16:9" | "9:16" | "1:1";
}
