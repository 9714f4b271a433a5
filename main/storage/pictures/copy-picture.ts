import path from "node:path";
import { copyWhole, writeWhole } from "../../media/media-files.ts";
import { runProgram } from "../../media/run-program.ts";

/** Copies a picture and gives the copy's path. Phones make HEIC photos, which the window cannot show: they become
 *  JPEG, and the name ends accordingly. One that cannot be converted is copied as it is. */
export async function copyPicture(source: string, target: string): Promise<string> {
  if (/\.hei[cf]$/i.test(source)) {
    const jpeg = target.replace(/\.hei[cf]$/i, ".jpg");
    try {
      await writeWhole(jpeg, (unfinished) => convertToJpeg(source, unfinished));
      return jpeg;
    } catch (error) {
      console.warn(`[photos] ${path.basename(source)} could not be converted:`, error);
    }
  }
  await copyWhole(source, target);
  return target;
}

async function convertToJpeg(source: string, target: string): Promise<void> {
  try {
    await runProgram("sips", ["-s", "format", "jpeg", source, "--out", target], { timeLimit: 15_000 });
  } catch {
    // Only macOS has sips. Our own converter takes seconds of pure computing, so it runs as a program of its own.
    const converter = path.join(import.meta.dirname, "heic-to-jpeg.ts");
    await runProgram(process.execPath, [converter, source, target], { timeLimit: 60_000 });
  }
}
