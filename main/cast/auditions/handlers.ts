import type { AuditionResult } from "../../../bridge/contracts/cast.ts";
import { handlers, refusalOfOtherFilm } from "../../handlers.ts";
import type { Studio } from "../../studio.ts";
import { runAudition } from "./run.ts";

export function auditionHandlers(studio: Studio) {
  const running = new Map<string, Promise<AuditionResult>>();

  return handlers({
    "video:run-audition-pipeline"(request, page) {
      const refusal = refusalOfOtherFilm(studio, page);
      if (refusal) return refusal;
      // A window that was reloaded has forgotten its audition, and its user presses again: that one isn't paid twice.
      const key = JSON.stringify([studio.project.path, request]);
      const audition = running.get(key) ?? runAudition(studio, request).finally(() => running.delete(key));
      running.set(key, audition);
      return audition;
    },
  });
}
