import type { DirectorRequest } from "../../../common/direct/request.ts";
import type { Engine } from "../engine.ts";
import { filmOnKling } from "./kling.ts";
import { filmOnOmni } from "./omni.ts";
import { filmOnSeedance } from "./seedance.ts";
import { filmSingleTake } from "./seedance-single.ts";

/** Who films a scene. */
export function engineFor({ engine, videoModel }: DirectorRequest): Engine {
  if (engine === "seedance25") return filmSingleTake;
  if (videoModel?.startsWith("kling")) return filmOnKling;
  return videoModel === "seedance-2.0" ? filmOnSeedance : filmOnOmni;
}
