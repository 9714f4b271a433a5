import { handlers, joinHandlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { faceHandlers } from "./faces.ts";
import { invalidateStyleBible } from "./style-bible.ts";

/** The look of the film, and the pictures that its takes start from. */
export function stillsHandlers(studio: Studio) {
  return joinHandlers(
    faceHandlers(studio),
    handlers({
      // Nobody has a look yet.
      "production-look:scan-results": () => ({}),
      "styles:invalidate-style-cache"() {
        const film = studio.project.path;
        if (!film) return { success: false };
        invalidateStyleBible(film);
        return { success: true };
      },
    }),
  );
}
