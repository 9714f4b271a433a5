import { handlers, joinHandlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { lookHandlers } from "./look-handlers.ts";
import { scenePictureHandlers } from "./scene-picture-handlers.ts";
import { storyboardHandlers } from "./storyboard-handlers.ts";
import { invalidateStyleBible } from "./style-bible.ts";
import { styleReferenceHandlers } from "./style-references.ts";

/** The look of the film, and the pictures that its takes start from. */
export function stillsHandlers(studio: Studio) {
  return joinHandlers(
    scenePictureHandlers(studio),
    lookHandlers(studio),
    styleReferenceHandlers(studio),
    storyboardHandlers(studio),
    handlers({
      "styles:invalidate-style-cache"() {
        const film = studio.project.path;
        if (!film) return { success: false };
        invalidateStyleBible(film);
        return { success: true };
      },
    }),
  );
}
