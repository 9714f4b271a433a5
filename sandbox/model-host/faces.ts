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
    const masks = people.map((_, i) => {
      const middle = (width * (i + 1)) / (people.length + 1);
      const box = [middle - size / 2, height * 0.2, middle + size / 2, height * 0.2 + size];
      return { bbox: box.map(Math.round), score: 0.97 - i * 0.03 };
    });
    return { masks };
  },
};
