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
  /** What falls in front of it: half of this is seen at a time, `falls` pixels further down in each frame. */
  weather?: Layer & { falls: number };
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

/** Each of them is seen for two frames of the film, as drawn films have always done it. */
export const framesPerSecond = 12;

/** Films the shots one after another, with the words that are spoken over them. */
export function film(shots: FilmedShot[], subtitles: Subtitle[], sound?: Uint8Array): Promise<Buffer> {
  return inWorkFolder(async (folder) => {
    const total = shots.reduce((sum, { frames }) => sum + frames, 0);
    const pictures: Layer[] = [];
    const use = (picture: Layer) => `[${pictures.push(picture) - 1}]`;
    const held = (picture: Layer, frames: number) =>
      `${use(picture)}format=${picture.raw.channels === 4 ? "yuva420p" : "yuv420p"},loop=${frames}:1,trim=end_frame=${frames},setpts=N/${framesPerSecond}/TB`;
    const filters = shots.flatMap(({ picture, frames, parts = [], weather, move }, i) => [
      `${held(picture, frames)}[shot${i}_0]`,
      ...parts.flatMap((part, j) => [
        `${held(part, frames)},crop=${part.raw.width}:${part.height}:0:'${part.height}*(${drawingAt(part.changes)})'[part${i}_${j}]`,
        `[shot${i}_${j}][part${i}_${j}]overlay=${part.left}:${part.top}[shot${i}_${j + 1}]`,
      ]),
      ...(weather
        ? [
            `${held(weather, frames)},crop=${picture.raw.width}:${picture.raw.height}:0:'ih/2-mod(n*${weather.falls},ih/2)'[weather${i}]`,
            `[shot${i}_${parts.length}][weather${i}]overlay[outside${i}]`,
          ]
        : []),
      `[${weather ? "outside" : "shot"}${i}${weather ? "" : `_${parts.length}`}]${move ? moving(move, frames, picture.raw) : ""}setsar=1[filmed${i}]`,
    ]);
    filters.push(
      `${shots.map((_, i) => `[filmed${i}]`).join("")}concat=n=${shots.length},settb=1/${framesPerSecond},setpts=N[seen0]`,
      ...subtitles.map(
        ({ picture, left, top, from, to }, i) =>
          `[seen${i}]${use(picture)}overlay=${left}:${top}:enable='between(n,${from},${to - 1})'[seen${i + 1}]`,
      ),
    );
    filters.push(
      `[seen${subtitles.length}]tpad=stop=1:stop_mode=clone,fps=${2 * framesPerSecond},trim=end_frame=${2 * total}[film]`,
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
        ...["-map", "[film]", ...videoCodec],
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
  return sumOf(
    changes.map(([frame, drawing], i) =>
      i === 0 ? `${drawing}` : `${drawing - changes[i - 1]![1]}*gte(n,${frame})`,
    ),
  );
}

/** In halves: ffmpeg refuses a row of a hundred terms, as a long speech has them. */
function sumOf(terms: string[]): string {
  if (terms.length === 1) return terms[0]!;
  const half = Math.ceil(terms.length / 2);
  return `(${sumOf(terms.slice(0, half))}+${sumOf(terms.slice(half))})`;
}

/** Enlarges the picture and shows a part of it. In steps of four pixels its middle stays where it is: nothing trembles. */
function moving(move: CameraMove, frames: number, { width, height }: Layer["raw"]): string {
  const way = `n/${frames}`;
  const nearer = { in: way, out: `(1-${way})`, left: "1", right: "1" }[move];
  const [wide, high] = [width, height].map((size) => `'4*round(${size}*(1+.14*${nearer})/4)'`);
  const across = { in: ".5", out: ".5", left: `(1-${way})`, right: way }[move];
  return `scale=${wide}:${high}:eval=frame:flags=bilinear,crop=${width}:${height}:'(iw-ow)*${across}':'(ih-oh)/2',`;
}

/** Fast before small: whole films are made with it in tests. */
export const videoCodec =
  "-c:v libx264 -preset ultrafast -crf 26 -threads 2 -pix_fmt yuv420p -movflags +faststart".split(" ");
export const audioCodec = "-c:a aac -b:a 128k -ar 44100 -ac 2".split(" ");
