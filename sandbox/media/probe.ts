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
  videoCodec?: string;
  audioCodec?: string;
}

/** What is in a video or sound file. */
export function probe(file: Uint8Array): Promise<Media> {
  return inWorkFolder(async (folder) => {
    await writeFile(path.join(folder, "file"), file);
    const asked = "format=duration:stream=codec_type,codec_name,width,height";
    const answer = await run(ffprobePath, ["-v", "error", "-show_entries", asked, "-of", "json", "file"], {
      folder,
    });
    const { format, streams } = JSON.parse(answer.toString()) as {
      format: { duration?: string };
      streams: { codec_type: string; codec_name: string; width?: number; height?: number }[];
    };
    const picture = streams.find((stream) => stream.codec_type === "video");
    return {
      seconds: Number(format.duration ?? 0),
      width: picture?.width ?? 0,
      height: picture?.height ?? 0,
      videoCodec: picture?.codec_name,
      audioCodec: streams.find((stream) => stream.codec_type === "audio")?.codec_name,
    };
  });
}
