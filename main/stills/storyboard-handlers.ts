import { handlers, inOpenFilm } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { handleGenerateKeyFrame } from "./key-frame.ts";
import { handleGenerateStoryboard } from "./storyboards.ts";

/** Frames that plan a scene. */
export function storyboardHandlers(studio: Studio) {
  return handlers({
    "scene:generate-storyboard": (storyboard, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => handleGenerateStoryboard(studio, film, storyboard, request),
        "[storyboard] Error:",
      ),
    "scene:generate-keyframe": (keyFrame, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => ({ success: true, path: await handleGenerateKeyFrame(studio, film, keyFrame) }),
        "[key-frame] Error:",
      ),
  });
}
