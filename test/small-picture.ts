import fs from "node:fs";
import path from "node:path";
import sharp from "sharp";

/** Puts a small picture of one colour there, and answers its path. */
export async function smallPicture(file: string, background = "#c99a75"): Promise<string> {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  await sharp({ create: { width: 64, height: 64, channels: 3, background } }).toFile(file);
  return file;
}
