import crypto from "node:crypto";
import fs from "node:fs";

/** Short enough for a file name, and the same wherever it is worked out. */
export function fingerprint(content: string | Buffer): string {
  return crypto.createHash("md5").update(content).digest("hex");
}

/** By their paths, as long as the files are the same. */
const knownPictures = new Map<string, { size: number; mtimeMs: number; print: string }>();

/** Sameness of pictures goes by what they hold: a copied film has new file times. */
export function pictureFingerprint(picture: string): string {
  const { size, mtimeMs } = fs.statSync(picture);
  const known = knownPictures.get(picture);
  if (known?.size === size && known.mtimeMs === mtimeMs) return known.print;
  const print = fingerprint(fs.readFileSync(picture));
  knownPictures.set(picture, { size, mtimeMs, print });
  return print;
}
