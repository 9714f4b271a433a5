import type { DirectorPipelineState } from "../../common/director.ts";
import type { Contract } from "./contract.ts";

/** What the window asks about a render and the film's look. */
export interface DirectorContracts {
  "director:get-pipeline-state": Contract<void, DirectorPipelineState>;
  "director:clear-pipeline-result": Contract<void, void>;
  "production-look:scan-results": Contract<unknown, Record<string, string>>;
}
