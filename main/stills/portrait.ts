import path from "node:path";
import { falImageSize } from "../../common/aspects.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import type { Studio } from "../studio.ts";
import { makeStill, painters } from "./make-still.ts";

/** No real person is to find their own face in a film. */
const originalCharacterRule =
  "HARD RULE: the result is an original fictional character. It must not depict, name, imitate or resemble any real, famous or public person (actor, celebrity, politician, athlete, musician). The face is invented and no look-alike of a known individual. No text and no watermark.";

export interface PortraitRequest {
  prompt: string;
  /** Where the portrait is to lie, under a name of its own. */
  outputDir: string;
  aspectRatio?: string;
}

/** Paints a face for somebody who has none yet, from words alone, and answers the picture's path. */
export async function generatePortraitImage(
  studio: Studio,
  { prompt, outputDir, aspectRatio = "16:9" }: PortraitRequest,
): Promise<string> {
  const host = connectModelHost(studio);
  const imageSize = falImageSize(aspectRatio);
  const words = `${prompt}\n\n${originalCharacterRule}`;
  console.log(
    `[character-portrait] → Flux 2 Pro, aspect=${aspectRatio} size=${JSON.stringify(imageSize)} prompt ${words.length} chars`,
  );
  return makeStill(host, {
    tag: "character-portrait",
    painter: painters.flux,
    prompt: words,
    imageSize,
    file: path.join(outputDir, `headshot_${uniqueTime(studio.clock.now())}.png`),
    noImage: "[character-portrait] Flux 2 Pro returned no image",
  });
}
