import path from "node:path";
import { generateOpeningFrameImage, type OpeningFrameRequest } from "../stills/opening-frame.ts";
import { isRemovedFrame } from "../storage/pictures/kept-frames.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { SceneFacts } from "./scene-facts.ts";

/** The same scene gets the same picture, which is painted once. In the place of one that the user removed comes another. */
export async function composeFrame(
  { run: { studio }, chosen }: SceneFacts,
  film: string,
  request: OpeningFrameRequest,
): Promise<string> {
  const anchors = sceneFolders(studio, film, request.sceneNumber).inFilm("scene-anchors");
  let frame = await generateOpeningFrameImage(studio, film, request);
  while (isRemovedFrame(frame, anchors, chosen)) {
    const variationSeed = path.parse(frame).name;
    frame = await generateOpeningFrameImage(studio, film, { ...request, variationSeed });
  }
  return frame;
}
