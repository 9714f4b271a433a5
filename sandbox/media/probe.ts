import { writeFile } from "node:fs/promises";
import path from "node:path";
import { findPrograms } from "../../system/programs.mjs";
import { inWorkFolder, run } from "./ffmpeg.ts";

const ffprobePath = findPrograms("ffprobe")[0] ?? "ffprobe";

export interface Media {
  seconds: number;
  /** 0 without a picture. */
  width: number;
  height: number;
  /** Pictures a second. */
  rate: number;
  videoCodec?: string;
  audioCodec?: string;
}

/** What is in a video or sound file. */
export function probe(file: Uint8Array): Promise<Media> {
  return inWorkFolder(async (folder) => {
    await writeFile(path.join(folder, "file"), file);
    const asked = "format=duration:stream=codec_type,codec_name,width,height,avg_frame_rate";
    const answer = await run(ffprobePath, ["-v", "error", "-show_entries", asked, "-of", "json", "file"], {
      folder,
    });
    const { format, streams } = JSON.parse(answer.toString()) as {
      format: { duration?: string };
      streams: {
        codec_type: string;
        codec_name: string;
        width?: number;
        height?: number;
        avg_frame_rate: string;
      }[];
    };
    const picture = streams.find((stream) => stream.codec_type === "video");
    const [pictures = 0, seconds = 1] = picture?.avg_frame_rate.split("/").map(Number) ?? [];
    return {
      seconds: Number(format.duration ?? 0),
      width: picture?.width ?? 0,
      height: picture?.height ?? 0,
      rate: pictures / seconds || 0,
      videoCodec: picture?.codec_name,
      audioCodec: streams.find((stream) => stream.codec_type === "audio")?.codec_name,
    };
  });
}
