import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** The look of the film, and the pictures that its takes start from. */
export function stillsHandlers(_studio: Studio) {
  return handlers({
    // Nobody has a look yet.
    "production-look:scan-results": () => ({}),
    "styles:invalidate-style-cache": () => ({ success: true }),
  });
}
