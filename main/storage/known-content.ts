import { createHash } from "node:crypto";
import fs from "node:fs";

/** What each document held when this studio last showed it or wrote it. Another computer may write the same film, in a
 *  shared or synced folder. */
const known = new Map<string, { stamp: string; digest: string }>();

/** A service that syncs folders may bring a document while the film is open. Until then it counts as empty, for some of them
 *  put an empty file in its place first. */
export function rememberContent(file: string, text: string | Buffer = ""): void {
  known.set(file, { stamp: stampOf(file) ?? "", digest: digestOf(text) });
}

/** Whether somebody else has written the document since. Services that sync folders also touch files that stay the
 *  same. */
export function isWrittenElsewhere(file: string): boolean {
  const before = known.get(file);
  const stamp = stampOf(file);
  if (!before || !stamp || stamp === before.stamp) return false;
  return digestOf(fs.readFileSync(file)) !== before.digest;
}

function stampOf(file: string): string | undefined {
  const stats = fs.statSync(file, { throwIfNoEntry: false });
  return stats && `${stats.ino} ${stats.size} ${stats.mtimeMs}`;
}

function digestOf(text: string | Buffer): string {
  return createHash("sha1").update(text).digest("base64");
}
