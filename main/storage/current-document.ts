import fs from "node:fs";
import { readPlainFile } from "../../desktop/replace-file.ts";

type CurrentDocument = { value: unknown } | { isDamaged: true };

/** The large part of a film does not change from one save to the next. What was read is remembered with the
 *  file's stamp, so that a save of a feature film compares records instead of reading megabytes. */
const remembered = new Map<string, { stamp: string; value: unknown }>();
const documentsRemembered = 40;
/** A file that another program wrote just now could change again without its stamp telling. */
const restMs = 100;

/** A document as it stands on disk, for comparing only: the answer is shared and must not be changed. Null when there
 *  is none. One that can't be read for a moment, on a disk that sleeps or when too many files are open, is not damaged:
 *  that throws, and nothing is written over it. */
export function currentDocument(file: string): CurrentDocument | null {
  const stats = fs.statSync(file, { throwIfNoEntry: false });
  if (!stats) return null;
  const stamp = `${stats.ino} ${stats.size} ${stats.mtimeMs} ${stats.ctimeMs}`;
  const known = remembered.get(file);
  if (known?.stamp === stamp) return known;
  const text = readPlainFile(file);
  if (text === undefined) return null;
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return { isDamaged: true };
  }
  remembered.delete(file);
  if (Date.now() - stats.ctimeMs > restMs) remembered.set(file, { stamp, value });
  for (const oldest of [...remembered.keys()].slice(0, -documentsRemembered)) remembered.delete(oldest);
  return { value };
}

/** Whether a document is there and its text is none. */
export function isDamaged(file: string): boolean {
  const present = currentDocument(file);
  return present !== null && "isDamaged" in present;
}

/** Called with every write. */
export function forgetDocument(file: string): void {
  remembered.delete(file);
}
