import sharp from "sharp";
import { openAlbum } from "../media/album.ts";
import { fileIn } from "./inputs.ts";
import type { Model } from "./models.ts";
import { requireFields } from "./refusals.ts";

/** Outlines as many faces as the picture has people, side by side where a camera would have them. */
export const faceFinder: Model = {
  nothing: { masks: [] },
  check: (input) => requireFields(input, "image_url"),
  async make(input, _seed, sandbox) {
    const picture = (await fileIn(input, "image_url", sandbox))!;
    const { width, height } = await sharp(picture).metadata();
    const { people } = await openAlbum(sandbox.folder).contentsOf(picture);
    const size = Math.min(height * 0.34, width / (people.length + 1));
    const faces = people.map((_, i) => {
      const middle = (width * (i + 1)) / (people.length + 1);
      const top = height * 0.2;
      return { left: middle - size / 2, top, middle, score: 0.97 - i * 0.03 };
    });
    // Older versions give corners in pixels, newer ones the middle and the size as shares of the picture.
    const boxes = faces.map(({ middle, top }) => [
      middle / width,
      (top + size / 2) / height,
      size / width,
      size / height,
    ]);
    return {
      masks: faces.map(({ left, top, score }) => ({
        bbox: [left, top, left + size, top + size].map(Math.round),
        score,
      })),
      boxes,
      scores: faces.map(({ score }) => score),
      metadata: faces.map(({ score }, index) => ({ index, score, box: boxes[index] })),
    };
  },
};
