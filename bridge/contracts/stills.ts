import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** The look of the film, and the pictures that its takes start from. */
export interface StillsContracts {
  "production-look:scan-results": Contract<unknown, Record<string, string>>;
  "styles:invalidate-style-cache": Contract<void, Result>;
}

/** Nothing is told yet. */
export type StillsEvents = Record<never, never>;
