import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import sharp from "sharp";
import { ffmpeg, inWorkFolder } from "./ffmpeg.ts";
import { type Layer, layer } from "./painting.ts";
import { samplesPerSecond } from "./wave.ts";

/** A still that is seen for some frames. */
export interface Still {
  picture: Layer;
  frames: number;
}

export const framesPerSecond = 24;

/** Films the scenes one after another above the captions. The scenes are wider than the frame, and the camera travels
 *  along them. */
export function filmStills(
  scenes: Still[],
  captions: Still[],
  width: number,
  sound?: Uint8Array,
): Promise<Buffer> {
  return inWorkFolder(async (folder) => {
    const stills = [...scenes, ...captions];
    await Promise.all(
      stills.map(({ picture }, i) => writeFile(path.join(folder, `still${i}`), picture.input)),
    );
    const inputs = stills.flatMap(({ picture: { raw } }, i) =>
      `-f rawvideo -framerate ${framesPerSecond} -pixel_format rgb24 -video_size ${raw.width}x${raw.height} -i still${i}`.split(
        " ",
      ),
    );
    const held = stills.map(({ frames }, i) => {
      const way = goesRight(i) ? `n/${frames}` : `(1-n/${frames})`;
      const travel = i < scenes.length ? `,crop=w=${width}:h=ih:x=(iw-ow)*${way}:y=0` : "";
      return `[${i}]format=yuv420p,loop=-1:1,trim=end_frame=${frames},setpts=N/${framesPerSecond}/TB${travel},setsar=1[v${i}]`;
    });
    const names = stills.map((_, i) => `[v${i}]`);
    const evenly = `settb=1/${framesPerSecond},setpts=N`;
    const graph = [
      ...held,
      `${names.slice(0, scenes.length).join("")}concat=n=${scenes.length},${evenly}[stage]`,
      `${names.slice(scenes.length).join("")}concat=n=${captions.length},${evenly}[strip]`,
      "[stage][strip]vstack[video]",
    ].join(";");
    const audio = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "1", "-i", "pipe:0"];
    await ffmpeg(
      [
        ...inputs,
        ...(sound ? audio : []),
        ...["-filter_complex_threads", "1", "-filter_complex", graph, "-map", "[video]", ...videoCodec],
        ...(sound ? ["-map", `${stills.length}:a`, ...audioCodec] : []),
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
export async function lastFrameOf(scenes: Still[], captions: Still[], width: number): Promise<Buffer> {
  const { input, raw } = scenes.at(-1)!.picture;
  const left = goesRight(scenes.length - 1) ? raw.width - width : 0;
  const seen = sharp(input, { raw }).extract({ left, top: 0, width, height: raw.height });
  const caption = captions.at(-1)!.picture;
  const size = { width: Math.round(width / 8), height: Math.round((raw.height + caption.raw.height) / 8) };
  const top = Math.round(raw.height / 8);
  const [stage, strip] = await Promise.all([
    layer(seen.resize(size.width, top, { fit: "fill" })),
    layer(sharp(caption.input, { raw: caption.raw }).resize(size.width, size.height - top, { fit: "fill" })),
  ]);
  return sharp({ create: { ...size, channels: 3, background: "#000000" } })
    .composite([
      { ...stage, left: 0, top: 0 },
      { ...strip, left: 0, top },
    ])
    .png()
    .toBuffer();
}
