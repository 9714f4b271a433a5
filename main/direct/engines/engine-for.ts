import type { DirectorRequest } from "../../../common/direct/request.ts";
import { type Engine, RefusedError } from "../engine.ts";
import { filmOnKling } from "./kling.ts";

/** Who films a scene. */
export function engineFor({ engine, videoModel }: DirectorRequest): Engine {
  if (engine !== "seedance25" && videoModel?.startsWith("kling")) return filmOnKling;
  throw new RefusedError("This scene can only be filmed on Kling so far.");
}
