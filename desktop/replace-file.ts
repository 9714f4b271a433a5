import fs from "node:fs";
import path from "node:path";

/** Writes a file whole or not at all. Only this user can read it. */
export function replaceFile(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.tmp`;
  fs.rmSync(temporary, { force: true });
  fs.writeFileSync(temporary, content, { flag: "wx", mode: 0o600, flush: true });
  fs.renameSync(temporary, file);
  flushFolder(path.dirname(file));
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
