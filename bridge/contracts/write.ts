import type { Result } from "../../common/result.ts";
import type { ElementType } from "../../common/screenplay/document.ts";
import type { Contract } from "./contract.ts";

/** The services behind the Write tab. */
export interface WriteContracts {
  "screenplay:write-for-me": Contract<WriteForMeRequest, Result<{ lines: ScreenplayLine[]; model: string }>>;
}

export interface WriteForMeRequest {
  idea?: string;
  /** The script up to where it is to go on. */
  precedingScript?: string;
  targetSeconds?: number;
  /** Everything but "animation" counts as live action. */
  format?: string;
  visualStyle?: string;
  directingStyle?: string;
  accessToken?: string;
}

/** One written line, ready to be put on the page. */
export interface ScreenplayLine {
  type: Exclude<ElementType, "direction">;
  text: string;
}
