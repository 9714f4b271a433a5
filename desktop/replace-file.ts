import { constants } from "node:buffer";
import fs from "node:fs";
import path from "node:path";

/** Writes a file whole or not at all. Only this user can read it. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.tmp`;
  fs.rmSync(temporary, { recursive: true, force: true });
  fs.writeFileSync(temporary, content, { flag: "wx", mode: 0o600, flush: true });
  fs.renameSync(temporary, file);
  flushFolder(path.dirname(file));
}

/** A document's text, or undefined when there is none. Throws where a link, a pipe or a device lies: in a film that
 *  somebody sent, it leads to any file of this user, or never ends. */
export function readPlainFile(file: string): string | undefined {
  const entry = entryAt(file);
  if (!entry) return undefined;
  if (isPlain(entry)) return fs.readFileSync(file, "utf8");
  const name = path.basename(file);
  throw new Error(
    `“${name}” is a link or no document at all. Put the real file in its place, and try again.`,
  );
}

/** For documents of films that nobody has opened: one that can't be read like this counts as missing. */
export function isPlainFile(file: string): boolean {
  const entry = entryAt(file);
  return entry !== undefined && isPlain(entry);
}

function isPlain(entry: fs.Stats): boolean {
  return entry.isFile() && entry.size <= constants.MAX_STRING_LENGTH;
}

function entryAt(file: string): fs.Stats | undefined {
  try {
    return fs.lstatSync(file, { throwIfNoEntry: false });
  } catch (error) {
    // What should be a folder above it is a file.
    if ((error as NodeJS.ErrnoException).code === "ENOTDIR") return undefined;
    throw error;
  }
}

/** Brings the names in a folder to the disk itself: without it a power cut within seconds takes back what was renamed,
 *  and with it the file's new content. */
export function flushFolder(folder: string): void {
  try {
    flushFile(folder);
  } catch {
    // Not every disk can do that.
  }
}

export function flushFile(file: string): void {
  const handle = fs.openSync(file, "r");
  try {
    fs.fsyncSync(handle);
  } finally {
    fs.closeSync(handle);
  }
}
