import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { messageOf } from "../../common/result.ts";
import { describeMedia, runFfmpeg } from "./ffmpeg.ts";
import { readMedia } from "./media-files.ts";

/** A video as it is sent. Those of phones, too, tell where they were taken, and some by whom: they are sent without that,
 *  all others byte by byte. */
export async function readVideo(file: string): Promise<Buffer<ArrayBuffer>> {
  if (!/^ *(?:\S*location\S*|artist|author) *:/im.test(await describeMedia(file))) return readMedia(file);
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "video-"));
  try {
    const copy = path.join(folder, `video${path.extname(file)}`);
    const pictureAndSound = ["-map", "0:v:0", "-map", "0:a:0?", "-c", "copy"];
    await runFfmpeg(["-i", file, ...pictureAndSound, "-map_metadata", "-1", copy]);
    return await readMedia(copy);
  } catch (error) {
    console.warn("[media] A video is sent with its notes:", messageOf(error));
    return readMedia(file);
  } finally {
    fs.rmSync(folder, { recursive: true, force: true });
  }
}
