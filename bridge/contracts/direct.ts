import type {
  DirectorPipelineState,
  DirectorProgressEvent,
  DirectorResult,
  TakeReadyEvent,
} from "../../common/director.ts";
import type { Contract } from "./contract.ts";

/** Filming a scene. */
export interface DirectContracts {
  "director:get-pipeline-state": Contract<void, DirectorPipelineState>;
  "director:clear-pipeline-result": Contract<void, void>;
}

export interface DirectEvents {
  "director:progress": DirectorProgressEvent;
  "director:pipeline-complete": DirectorResult;
  "render:take-ready": TakeReadyEvent;
  "scene:anchor-saved": { sceneKey: string; anchorPath: string };
}
