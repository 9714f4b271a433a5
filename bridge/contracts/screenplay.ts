import type { Contract } from "./contract.ts";

/** The services behind the Write tab. */
export interface ScreenplayContracts {
  "screenplay:load-marks": Contract<void, { markedTexts: string[] }>;
}
