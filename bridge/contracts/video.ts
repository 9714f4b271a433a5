import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** Single steps of filming that the window asks for itself. */
export interface VideoContracts {
  "kling:restyle-clip": Contract<RestyleRequest, Result<{ videoPath: string }>>;
}

export interface RestyleRequest {
  /** The clip to film again. */
  videoPath: string;
  prompt: string;
  /** Seconds, 5 to 15. */
  duration: number;
  aspectRatio: "16:9" | "9:16" | "1:1";
}
