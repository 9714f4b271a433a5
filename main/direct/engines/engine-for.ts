import type { DirectorRequest } from "../../../common/direct/request.ts";
import { seedance25 } from "../../../common/video-models.ts";
import type { Engine } from "../engine.ts";
import { filmOnKling } from "./kling.ts";
import { filmOnOmni } from "./omni.ts";
import { filmOnSeedance } from "./seedance.ts";
import { filmSingleTake } from "./seedance-single.ts";

/** What films a scene, by its id. */
export function modelFor({ engine, videoModel = "veo-3-fast" }: DirectorRequest): string {
  return engine === "seedance25" ? seedance25 : videoModel;
}

/** Who films a scene. */
export function engineFor({ engine, videoModel }: DirectorRequest): Engine {
  if (engine === "seedance25") return filmSingleTake;
  if (videoModel?.startsWith("kling")) return filmOnKling;
  return videoModel === "seedance-2.0" ? filmOnSeedance : filmOnOmni;
}
