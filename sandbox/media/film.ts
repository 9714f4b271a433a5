import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { ffmpeg, inWorkFolder } from "./ffmpeg.ts";
import type { Layer } from "./painting.ts";
import type { Subtitle } from "./subtitles.ts";
import { samplesPerSecond } from "./wave.ts";

/** A picture that is seen for some frames, and what moves in it. */
export interface FilmedShot {
  picture: Layer;
  frames: number;
  parts?: MovingPart[];
  move?: CameraMove;
}

/** A part of the picture, drawn several times from top to bottom. */
export interface MovingPart extends Layer {
  left: number;
  top: number;
  height: number;
  /** Which of the drawings is seen from which frame on. */
  changes: [frame: number, drawing: number][];
}

export type CameraMove = "in" | "out" | "left" | "right";

export const framesPerSecond = 24;

/** Films the shots one after another, with the words that are spoken over them. */
export function film(
  shots: FilmedShot[],
  subtitles: Subtitle[],
  { width, height }: { width: number; height: number },
  sound?: Uint8Array,
): Promise<Buffer> {
  return inWorkFolder(async (folder) => {
    const pictures: Layer[] = [];
    const use = (picture: Layer) => `[${pictures.push(picture) - 1}]`;
    const held = (picture: Layer, frames: number) =>
      `${use(picture)}format=yuv420p,loop=${frames}:1,trim=end_frame=${frames},setpts=N/${framesPerSecond}/TB`;
    const filters = shots.flatMap(({ picture, frames, parts = [], move }, i) => [
      `${held(picture, frames)}[shot${i}_0]`,
      ...parts.flatMap((part, j) => [
        `${held(part, frames)},crop=${part.raw.width}:${part.height}:0:'${part.height}*(${drawingAt(part.changes)})'[part${i}_${j}]`,
        `[shot${i}_${j}][part${i}_${j}]overlay=${part.left}:${part.top}[shot${i}_${j + 1}]`,
      ]),
      `[shot${i}_${parts.length}]${move ? moving(move, frames, width, height) : ""}setsar=1[filmed${i}]`,
    ]);
    filters.push(
      `${shots.map((_, i) => `[filmed${i}]`).join("")}concat=n=${shots.length},settb=1/${framesPerSecond},setpts=N[seen0]`,
      ...subtitles.map(
        ({ picture, left, top, from, to }, i) =>
          `[seen${i}]${use(picture)}overlay=${left}:${top}:enable='between(n,${from},${to - 1})'[seen${i + 1}]`,
      ),
    );
    await Promise.all(pictures.map(({ input }, i) => writeFile(path.join(folder, `picture${i}`), input)));
    const inputs = pictures.flatMap(({ raw }, i) =>
      `-f rawvideo -framerate ${framesPerSecond} -pixel_format ${raw.channels === 4 ? "rgba" : "rgb24"} -video_size ${raw.width}x${raw.height} -i picture${i}`.split(
        " ",
      ),
    );
    const audio = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "1", "-i", "pipe:0"];
    await ffmpeg(
      [
        ...inputs,
        ...(sound ? audio : []),
        ...["-filter_complex_threads", "1", "-filter_complex", filters.join(";")],
        ...["-map", `[seen${subtitles.length}]`, ...videoCodec],
        ...(sound ? ["-map", `${pictures.length}:a`, ...audioCodec] : []),
        "video.mp4",
      ],
      { folder, input: sound },
    );
    return readFile(path.join(folder, "video.mp4"));
  });
}

/** As ffmpeg reckons it for the frame `n`. */
function drawingAt(changes: MovingPart["changes"]): string {
  return changes
    .map(([frame, drawing], i) => (i === 0 ? drawing : `${drawing - changes[i - 1]![1]}*gte(n,${frame})`))
    .join("+");
}

function moving(move: CameraMove, frames: number, width: number, height: number): string {
  const way = `n/${frames}`;
  const much = 0.14;
  if (move === "in" || move === "out") {
    const nearer = move === "in" ? way : `(1-${way})`;
    return `scale=w='2*trunc(${width}*(1+${much}*${nearer})/2)':h='2*trunc(${height}*(1+${much}*${nearer})/2)':eval=frame:flags=bilinear,crop=${width}:${height},`;
  }
  const [wide, high] = [width, height].map((size) => 2 * Math.ceil((size * (1 + much)) / 2));
  const across = move === "right" ? way : `(1-${way})`;
  return `scale=${wide}:${high}:flags=bilinear,crop=${width}:${height}:(iw-ow)*${across}:(ih-oh)/2,`;
}

/** Fast before small: whole films are made with it in tests. */
export const videoCodec =
  "-c:v libx264 -preset ultrafast -crf 26 -threads 2 -pix_fmt yuv420p -movflags +faststart".split(" ");
export const audioCodec = "-c:a aac -b:a 128k -ar 44100 -ac 2".split(" ");
