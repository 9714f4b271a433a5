import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** What the window already asks of areas that are still to come: the answer of an area that has nothing yet. */
export function answersUntilBuilt(studio: Studio) {
  return handlers({
    "director:get-pipeline-state": () => studio.pipeline,
    "director:clear-pipeline-result"() {
      delete studio.pipeline.pendingResult;
    },
    "production-look:scan-results": () => ({}),
    "styles:invalidate-style-cache": () => ({ success: true }),
    "screenplay:load-marks": () => ({ markedTexts: [] }),
  });
}
