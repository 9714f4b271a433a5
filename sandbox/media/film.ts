import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import sharp from "sharp";
import { ffmpeg, inWorkFolder } from "./ffmpeg.ts";
import type { Layer } from "./painting.ts";
import type { Subtitle } from "./subtitles.ts";
import { samplesPerSecond } from "./wave.ts";

/** A still that is seen for some frames. */
export interface Still {
  picture: Layer;
  frames: number;
}

export const framesPerSecond = 24;

/** Films the scenes one after another, with the words that are spoken over them. The scenes are wider than the frame, and
 *  the camera travels along them. */
export function filmStills(
  scenes: Still[],
  subtitles: Subtitle[],
  width: number,
  sound?: Uint8Array,
): Promise<Buffer> {
  return inWorkFolder(async (folder) => {
    const pictures = [...scenes, ...subtitles].map(({ picture }) => picture);
    await Promise.all(pictures.map(({ input }, i) => writeFile(path.join(folder, `still${i}`), input)));
    const inputs = pictures.flatMap(({ raw }, i) =>
      `-f rawvideo -framerate ${framesPerSecond} -pixel_format ${raw.channels === 4 ? "rgba" : "rgb24"} -video_size ${raw.width}x${raw.height} -i still${i}`.split(
        " ",
      ),
    );
    const held = scenes.map(({ frames }, i) => {
      const way = goesRight(i) ? `n/${frames}` : `(1-n/${frames})`;
      return `[${i}]format=yuv420p,loop=${frames}:1,trim=end_frame=${frames},setpts=N/${framesPerSecond}/TB,crop=w=${width}:h=ih:x=(iw-ow)*${way}:y=0,setsar=1[v${i}]`;
    });
    const names = scenes.map((_, i) => `[v${i}]`);
    const graph = [
      ...held,
      `${names.join("")}concat=n=${scenes.length},settb=1/${framesPerSecond},setpts=N[seen0]`,
      ...subtitles.map(
        ({ left, top, from, to }, i) =>
          `[seen${i}][${scenes.length + i}]overlay=${left}:${top}:enable='between(n,${from},${to - 1})'[seen${i + 1}]`,
      ),
    ].join(";");
    const audio = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "1", "-i", "pipe:0"];
    const filters = ["-filter_complex_threads", "1", "-filter_complex", graph];
    await ffmpeg(
      [
        ...inputs,
        ...(sound ? audio : []),
        ...[...filters, "-map", `[seen${subtitles.length}]`, ...videoCodec],
        ...(sound ? ["-map", `${pictures.length}:a`, ...audioCodec] : []),
        "video.mp4",
      ],
      { folder, input: sound },
    );
    return readFile(path.join(folder, "video.mp4"));
  });
}

/** Fast before small: whole films are made with it in tests. */
export const videoCodec =
  "-c:v libx264 -preset ultrafast -crf 26 -threads 2 -pix_fmt yuv420p -movflags +faststart".split(" ");
export const audioCodec = "-c:a aac -b:a 128k -ar 44100 -ac 2".split(" ");

/** The camera goes to the right in one shot and back in the next. */
const goesRight = (scene: number) => scene % 2 === 0;

/** What is seen in the last frame, small: enough to know it again by its colours. */
export async function lastFrameOf(scenes: Still[], width: number): Promise<Buffer> {
  const { input, raw } = scenes.at(-1)!.picture;
  const left = goesRight(scenes.length - 1) ? raw.width - width : 0;
  const seen = sharp(input, { raw }).extract({ left, top: 0, width, height: raw.height });
  return seen
    .resize(Math.round(width / 8))
    .png()
    .toBuffer();
}
