import crypto from "node:crypto";
import fs from "node:fs";

/** Short enough for a file name, and the same wherever it is worked out. */
export function fingerprint(content: string | Buffer): string {
  return crypto.createHash("md5").update(content).digest("hex");
}

/** Sameness of pictures goes by what they hold: a copied film has new file times. */
export function pictureFingerprint(picture: string): string {
  return fingerprint(fs.readFileSync(picture));
}
