import type { BesidesFilming } from "../../common/direct/besides-filming.ts";
import type { DirectorRequest } from "../../common/direct/request.ts";
import type {
  AnchorSavedEvent,
  CoverageCompleteEvent,
  CoverageProgressEvent,
  DirectorPipelineState,
  DirectorProgressEvent,
  DirectorResult,
  SceneLearnedEvent,
  TakeReadyEvent,
} from "../../common/direct/run.ts";
import type { PlaceQuestion, PlaceToFilm } from "../../common/direct/scene-place.ts";
import type { RenderCostEstimate, RenderCostRequest } from "../../common/prices.ts";
import type { Result } from "../../common/result.ts";
import type { Contract } from "./contract.ts";

/** Filming a scene. */
export interface DirectContracts {
  "director:get-pipeline-state": Contract<void, DirectorPipelineState>;
  "director:clear-pipeline-result": Contract<void, void>;
  /** Which picture the next take will have of its place. */
  "scene:place-to-film": Contract<PlaceQuestion, PlaceToFilm>;
  /** What the next take paints, and who has no voice in it. */
  "scene:besides-filming": Contract<DirectorRequest, BesidesFilming>;
  "render:estimate-cost": Contract<RenderCostRequest, Result<RenderCostEstimate>>;
}

export interface DirectMessages {
  /** The answer comes as events. */
  "video:run-director-pipeline": DirectorRequest;
}

export interface DirectEvents {
  "director:progress": DirectorProgressEvent;
  "director:pipeline-complete": DirectorResult;
  "render:take-ready": TakeReadyEvent;
  "scene:anchor-saved": AnchorSavedEvent;
  "scene:learned": SceneLearnedEvent;
  "coverage:progress": CoverageProgressEvent;
  "coverage:complete": CoverageCompleteEvent;
}
