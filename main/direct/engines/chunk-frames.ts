import path from "node:path";
import { isStoryboardSkipped, storyboardToFilm } from "../../../common/direct/first-picture.ts";
import { isOnDisk } from "../../media/media-files.ts";
import { sceneFolders } from "../../storage/pictures/picture-files.ts";
import { singleOn } from "../coverage-single.ts";
import type { Run } from "../engine.ts";
import { referenceTakeFrames } from "../reference-take.ts";

/** The picture that each further chunk starts from, where there is one: of an earlier take, else of the storyboard. The
 *  first one starts from the scene's opening frame. */
export function framesOfChunks(run: Run, chunks: number): string[] {
  const { film, studio, request } = run;
  const { sceneContinuityPacket: scene, sceneNumber = 0 } = request;
  const places = Array.from({ length: chunks }, (_, i) => i);
  // They show the whole scene.
  if (singleOn(request)) return places.map(() => "");
  const earlier = referenceTakeFrames(scene, chunks);
  if (earlier) return earlier.with(0, "");
  if (!scene?.referenceTake && isStoryboardSkipped(scene)) return places.map(() => "");

  const frames = storyboardToFilm(scene)?.frames ?? [];
  // Older films have their storyboard in the film alone.
  const folder = film && sceneFolders(studio, film, sceneNumber).inFilm("production", "storyboards");
  return places.map((i) => {
    if (i === 0) return "";
    const file = frames.length > 0 ? frames[i]?.imagePath : folder && path.join(folder, `frame-${i}.jpg`);
    return isOnDisk(file) ? file : "";
  });
}
