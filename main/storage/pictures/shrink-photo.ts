import path from "node:path";
import { keepWhole, readMedia } from "../../media/media-files.ts";

const longestSide = 4096;

/** Scales a photo down that is larger: wherever the window shows a picture, it unpacks all of it. What can't be read stays
 *  as it is. */
export async function shrinkPhoto(file: string): Promise<void> {
  try {
    const { default: sharp } = await import("sharp");
    const photo = sharp(await readMedia(file)).autoOrient();
    const { width, height, format, space } = await photo.metadata();
    if (Math.max(width, height) <= longestSide || !["jpeg", "png", "webp"].includes(format)) return;
    // Other colours than these are converted, and their profile would no longer fit.
    if (space === "srgb") photo.keepIccProfile();
    const small = await photo
      .resize({ width: longestSide, height: longestSide, fit: "inside" })
      .jpeg({ quality: 92, force: false })
      .webp({ quality: 92, force: false })
      .toBuffer();
    await keepWhole(file, small);
  } catch (error) {
    console.warn(`[photos] ${path.basename(file)} could not be scaled down:`, error);
  }
}
