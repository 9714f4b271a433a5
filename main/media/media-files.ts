import fs from "node:fs";
import path from "node:path";
import { randomTail } from "../../common/identifiers.ts";
import { wayToAllow } from "../../common/words.ts";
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
    if (!isDiskFull(error)) throw error;
    throw Object.assign(new Error(diskFull, { cause: error }), { code: "ENOSPC" });
  }
}

/** Copies a picture, a sound or a video so that the copy is there whole or not at all. */
export async function copyWhole(source: string, target: string): Promise<void> {
  refuseOther(source);
  await copyFileWhole(source, target);
}

/** The same for any file. */
export function copyFileWhole(source: string, target: string): Promise<void> {
  return writeWhole(target, (unfinished) =>
    fs.promises.copyFile(source, unfinished, fs.constants.COPYFILE_FICLONE),
  );
}

/** Writes down what a service has sent, or the window. */
export function keepWhole(target: string, content: string | Uint8Array, encoding?: "base64"): Promise<void> {
  return writeWhole(target, (unfinished) => fs.promises.writeFile(unfinished, content, encoding));
}

/** What is to be sent to a service, or painted from. */
export async function readMedia(file: string): Promise<Buffer<ArrayBuffer>> {
  refuseOther(file);
  return fs.promises.readFile(file);
}

/** What is missing is left to whoever wants to read it. */
function refuseOther(file: string): void {
  if (isOnDisk(file) || !fs.existsSync(file)) return;
  throw new Error(`“${path.basename(file)}” is no picture, sound or video.`);
}

/** What to tell when a file can't be written because of the disk. */
export function diskTrouble(error: unknown, folder: string): string | undefined {
  const { code = "" } = Object(error) as NodeJS.ErrnoException;
  if (isOffline(error)) return undefined;
  if (isDiskFull(error)) return diskFull;
  const isDisks = ["EACCES", "EPERM", "EROFS", "ENOENT", "EIO"].includes(code);
  if (!isDisks) return undefined;
  return `Nothing can be written to ${folder} (${code}).${wayToAllow(code, process.platform === "darwin")}`;
}

const diskFull = "The disk is full.";

/** ffmpeg says it only in its report. */
function isDiskFull(error: unknown): boolean {
  const { code, report } = Object(error);
  return ["ENOSPC", "EDQUOT"].includes(code) || /No space left on device/.test(report);
}

/** Whether a file that may have been given is there, and is a picture, a sound or a video. People link their footage, so
 *  links are followed to the real name: the records and links of a film that somebody sent may lead to any file of this
 *  user. */
export function isOnDisk(file?: string | null): file is string {
  if (!file) return false;
  try {
    return fs.statSync(file).isFile() && mediaName.test(fs.realpathSync(file));
  } catch {
    return false;
  }
}

const mediaName = new RegExp(
  `\\.(${[
    "jpe?g|jpe|jfif|png|apng|webp|gif|bmp|tga|tiff?|hei[cf]|avif|jxl|jp2|psd|exr|hdr|dng|cr[23]|nef|arw|orf|raf|rw2",
    "mp[123]|m4[abr]|aac|ac3|wav|wave|bwf|aiff?|aifc|caf|flac|alac|og[ag]|opus|spx|wma|amr|mka|weba",
    "mp4|m4v|mov|qt|webm|mkv|avi|mpe?g|m2v|m2?ts|vob|wmv|asf|flv|ogv|3g[p2]|mxf|dv|y4m",
  ].join("|")})$`,
  "i",
);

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
