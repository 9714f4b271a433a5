import fs from "node:fs";
import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { flushFolder, isPlainFile, readPlainFile } from "../../desktop/replace-file.ts";
import { forgetDocument } from "./current-document.ts";
import { rememberContent } from "./known-content.ts";

/** Replaces a JSON document whole: written beside it, flushed, then renamed over it. A process that dies at
 *  any instant leaves the old document or the new one, never a piece. */
export function writeJsonAtomic(file: string, value: unknown): void {
  writeTextAtomic(file, JSON.stringify(value, null, 2));
}

export function writeTextAtomic(file: string, text: string | Buffer): void {
  writeAtomic(file, (handle) => fs.writeFileSync(handle, text));
  rememberContent(file, text);
}

/** For a file that is put together from pieces. */
export function writeAtomic(file: string, write: (handle: number) => void): void {
  const temporary = `${file}.tmp`;
  // In a film that somebody sent, a link may lie there, to any file of this user.
  fs.rmSync(temporary, { recursive: true, force: true });
  const handle = fs.openSync(temporary, "wx");
  try {
    write(handle);
    fs.fsyncSync(handle);
  } catch (error) {
    // On a full disk the next try needs the space.
    fs.rmSync(temporary, { force: true });
    throw error;
  } finally {
    fs.closeSync(handle);
  }
  fs.renameSync(temporary, file);
  flushFolder(path.dirname(file));
  forgetDocument(file);
}

/** The parsed document, or the fallback when the file is missing, is only a link, or does not parse: a note beside one
 *  picture must not keep all the others from being listed. What can't be read for a moment is none of these: that
 *  throws. */
export function readJsonSafe<Value>(file: string, fallback: Value): Value {
  const text = isPlainFile(file) ? readPlainFile(file) : undefined;
  if (text === undefined) return fallback;
  try {
    return JSON.parse(text);
  } catch {
    return fallback;
  }
}

/** Moves a document that cannot be read out of the way of the one that replaces it. */
export function setAsideDamaged(file: string): void {
  fs.renameSync(file, `${file}.corrupt-${uniqueTime()}`);
}
