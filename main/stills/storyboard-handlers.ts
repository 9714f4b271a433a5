import { handlers, inOpenFilm } from "../handlers.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { paintNotedOpeningFrame } from "./noted-opening-frame.ts";
import { drawStoryboard } from "./storyboards.ts";

/** Frames that plan a scene. */
export function storyboardHandlers(studio: Studio) {
  return handlers({
    "scene:generate-storyboard": (storyboard, request) =>
      inOpenFilm(
        studio,
        request,
        (film) => whileAwake(studio, "system", () => drawStoryboard(studio, film, storyboard, request)),
        "[storyboard] Error:",
      ),
    "scene:generate-keyframe": (keyFrame, request) =>
      inOpenFilm(
        studio,
        request,
        async (film) => ({ success: true, path: await paintNotedOpeningFrame(studio, film, keyFrame) }),
        "[key-frame] Error:",
      ),
  });
}
