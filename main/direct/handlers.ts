import { handlers, listeners } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** Filming scenes. */
export function directHandlers(studio: Studio) {
  return handlers({
    "director:get-pipeline-state": () => studio.pipeline,
    "director:clear-pipeline-result"() {
      delete studio.pipeline.pendingResult;
    },
  });
}

export function directListeners(_studio: Studio) {
  return listeners({});
}
