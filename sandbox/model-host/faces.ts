import sharp from "sharp";
import { openAlbum } from "../media/album.ts";
import { fileIn } from "./inputs.ts";
import type { Model } from "./models.ts";
import { requireFields } from "./refusals.ts";

/** Outlines as many faces as the picture has people, side by side where a camera would have them. */
export const faceFinder: Model = {
  nothing: { masks: [] },
  check: (input) => requireFields(input, "image_url", "prompt"),
  async make(input, _seed, sandbox) {
    const picture = (await fileIn(input, "image_url", sandbox))!;
    const { width, height } = await sharp(picture).metadata();
    const { people } = await openAlbum(sandbox.folder).contentsOf(picture);
    const size = Math.min(height * 0.34, width / (people.length + 1));
    // The middle and the size of each, as shares of the picture.
    const boxes = people.map((_, i) => [
      (i + 1) / (people.length + 1),
      0.2 + size / 2 / height,
      size / width,
      size / height,
    ]);
    const scores = people.map((_, i) => 0.97 - i * 0.03);
    return {
      masks: [],
      metadata: boxes.map((box, index) => ({ index, score: scores[index], box })),
      ...(input.include_boxes === true && { boxes }),
      ...(input.include_scores === true && { scores }),
    };
  },
};
