import fs from "node:fs";
import { writeWhole } from "../../media/media-files.ts";

export interface Crop {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Cuts a picture to the part that the user sees in the frame and saves it in place, as JPEG whatever its name
 *  says. */
export async function cropPicture(file: string, crop: Crop): Promise<void> {
  const { default: sharp } = await import("sharp");
  // Photos are often stored lying on their side; the frame was drawn over the upright picture.
  const picture = sharp(fs.readFileSync(file), { failOn: "error" }).autoOrient();
  const { width, height } = (await picture.metadata()).autoOrient;
  const left = between(0, crop.x, width - 1);
  const top = between(0, crop.y, height - 1);
  const cut = picture.extract({
    left,
    top,
    width: between(1, crop.width, width - left),
    height: between(1, crop.height, height - top),
  });
  await writeWhole(file, (unfinished) => cut.jpeg({ quality: 92 }).toFile(unfinished));
}

function between(least: number, value: number, most: number): number {
  return Math.min(Math.max(Math.round(value), least), most);
}
