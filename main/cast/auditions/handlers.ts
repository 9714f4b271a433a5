import { handlers, refusalOfOtherFilm } from "../../handlers.ts";
import type { Studio } from "../../studio.ts";
import { runAudition } from "./run.ts";

export function auditionHandlers(studio: Studio) {
  return handlers({
    "video:run-audition-pipeline": (request, page) =>
      refusalOfOtherFilm(studio, page) ?? runAudition(studio, request),
  });
}
