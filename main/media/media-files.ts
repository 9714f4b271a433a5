import fs from "node:fs";
import path from "node:path";
import { randomTail } from "../../common/identifiers.ts";
import { isOffline } from "./keep-asking.ts";

/** Makes a media file under a hidden name beside its place and moves it there when it is whole, so that
 *  a program that dies or writes nothing never leaves something that looks like a picture or a take. */
export async function writeWhole(
  target: string,
  make: (unfinished: string) => Promise<unknown>,
): Promise<void> {
  const unfinished = path.join(path.dirname(target), `.unfinished-${randomTail()}${path.extname(target)}`);
  try {
    await make(unfinished);
    if (!fs.existsSync(unfinished)) throw new Error(`${path.basename(target)} could not be made`);
    await flush(unfinished);
    fs.renameSync(unfinished, target);
    // Without this a power cut within seconds takes the name away again. Not every disk can do it.
    await flush(path.dirname(target)).catch(() => {});
  } catch (error) {
    fs.rmSync(unfinished, { force: true });
    throw error;
  }
}

/** Copies a file so that the copy is there whole or not at all. */
export function copyWhole(source: string, target: string): Promise<void> {
  return writeWhole(target, (unfinished) =>
    fs.promises.copyFile(source, unfinished, fs.constants.COPYFILE_FICLONE),
  );
}

/** What to tell when a file can't be written because of the disk. */
export function diskTrouble(error: unknown, folder: string): string | undefined {
  const { code = "" } = Object(error) as NodeJS.ErrnoException;
  if (isOffline(error)) return undefined;
  if (["ENOSPC", "EDQUOT"].includes(code)) return "The disk is full.";
  const isDisks = ["EACCES", "EPERM", "EROFS", "ENOENT", "EIO"].includes(code);
  return isDisks ? `Nothing can be written to ${folder} (${code}).` : undefined;
}

/** Whether a file that may have been given really exists. */
export function isOnDisk(file?: string | null): file is string {
  return Boolean(file) && fs.existsSync(file!);
}

/** The content type under which a picture is sent to a service. One that is not named as a JPEG goes as PNG, whatever
 *  it holds. */
export function pictureType(file: string): "image/jpeg" | "image/png" {
  return /\.jpe?g$/i.test(file) ? "image/jpeg" : "image/png";
}

export function deleteTempFiles(files: string[]): void {
  for (const file of files) {
    try {
      if (!fs.existsSync(file)) continue;
      fs.unlinkSync(file);
      console.log(`[mixer] Cleaned up: ${path.basename(file)}`);
    } catch {
      // A file that stays costs a little space and nothing else.
    }
  }
}

async function flush(file: string): Promise<void> {
  const handle = await fs.promises.open(file, "r");
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}
