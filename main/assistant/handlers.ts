import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** The Assistant Director. */
export function assistantHandlers(_studio: Studio) {
  return handlers({
    // It has marked nothing yet.
    "screenplay:load-marks": () => ({ markedTexts: [] }),
  });
}
