import os from "node:os";
import type { ExportClip } from "../../../bridge/contracts/edit.ts";
import { endOf } from "../../../common/edit/played-cut.ts";
import { ratio, type VideoFacts } from "./media-facts.ts";

/** How the pictures of a film are made: clips and gaps become silent pieces, which are joined. Where everything is a row
 *  of whole, equal takes, these are the pieces themselves. */
export interface PicturePlan {
  pieces: Piece[];
  frames: number;
  /** How many pieces are made at the same time. */
  atOnce: number;
}

export interface Piece {
  /** Where it lies, or will lie. */
  file: string;
  frames: number;
  /** The frames on the film's clock, in seconds. */
  duration: number;
  /** How ffmpeg makes it; missing for a take that is joined as it is. */
  args?: string[];
}

/** A clip with its place in the film. */
export type PlacedClip = ExportClip & { at: number };

export interface Quality {
  video: string[];
  audio: string[];
  /** The film's height, whatever that of its clips. */
  lines?: number;
}

const qualities: Record<string, Quality> = {
  high: { video: x264(18, "slow"), audio: aac("192k") },
  medium: { video: x264(23, "medium"), audio: aac("128k") },
};
const small: Quality = { video: x264(28, "fast"), audio: aac("96k"), lines: 720 };

export function qualityOf(name: string): Quality {
  return qualities[name] ?? small;
}

function x264(crf: number, preset: string): string[] {
  return ["-c:v", "libx264", "-crf", String(crf), "-preset", preset];
}

function aac(bitrate: string): string[] {
  return ["-c:a", "aac", "-b:a", bitrate];
}

/** What the film shows from one of its frames to another; nothing is black. */
interface Stretch {
  clip?: PlacedClip;
  from: number;
  to: number;
}

/** Several pieces are made at once, and a long one would keep the film waiting. After so many frames the encoder begins
 *  anew by itself: nothing is lost by cutting there. */
const longestPiece = 250;
/** What one encoder holds in memory, in bytes for each pixel of the film. */
const memoryForPixel = 300;

/** `clips` in order of time, all with facts of their videos; `length` is the film's in seconds; `nameOf` gives the
 *  pieces' files. */
export function planPictures(
  clips: PlacedClip[],
  length: number,
  quality: Quality,
  facts: ReadonlyMap<string, VideoFacts>,
  nameOf: (piece: number) => string,
): PicturePlan {
  const frame = filmFrame(clips, quality, facts);
  const rate = ratio(frame.rate);
  const stretches = stretchesOf(clips, length, rate);
  const frames = stretches.at(-1)!.to;
  // Strict players show garbage where copied pictures follow encoded ones: all of them, or none.
  if (quality === qualities.high && areWholeTakes(stretches, facts)) {
    const pieces = stretches.map(({ clip, from, to }) => {
      return { file: clip!.filePath, frames: to - from, duration: (to - from) / rate };
    });
    return { pieces, frames, atOnce: 0 };
  }
  const parts = stretches.flatMap(({ clip, from, to }) =>
    Array.from({ length: Math.ceil((to - from) / longestPiece) }, (_, part): Stretch => {
      return { clip, from: from + part * longestPiece, to: Math.min(to, from + (part + 1) * longestPiece) };
    }),
  );
  const { atOnce, threads } = sharedWork(parts.length, frame);
  const pieces = parts.map(({ clip, from, to }, piece) => {
    const { input, filters } = clip
      ? pictureOf(clip, facts.get(clip.filePath)!, clip.sourceIn + from / rate - clip.at, frame)
      : blackOf(frame);
    const ending = ["tpad=stop=-1:stop_mode=clone", `trim=end_frame=${to - from}`];
    const filter = [...filters, ...plainPictures, ...ending].join(",");
    const file = nameOf(piece);
    const coding = [...quality.video, "-threads", threads];
    const args = ["-threads", threads, ...input, "-map", "0:v:0", "-vf", filter, ...coding, file];
    return { file, frames: to - from, duration: (to - from) / rate, args };
  });
  return { pieces, frames, atOnce };
}

/** An encoder for each processor does more than several processors for one encoder, but needs the memory. */
function sharedWork(pieces: number, { width, height }: FilmFrame): { atOnce: number; threads: string } {
  const processors = os.availableParallelism();
  const inMemory = Math.floor(os.totalmem() / 2 / (width * height * memoryForPixel));
  const atOnce = Math.max(1, Math.min(pieces, processors, inMemory));
  // Threads of one encoder wait for each other: some more keep all processors busy.
  const threads = atOnce === processors ? 1 : Math.ceil((1.5 * processors) / atOnce);
  return { atOnce, threads: String(threads) };
}

function stretchesOf(clips: PlacedClip[], length: number, rate: number): Stretch[] {
  // One clock for the whole film: thousands of roundings would add up.
  const frameAt = (seconds: number) => Math.round(seconds * rate);
  const stretches: Stretch[] = [];
  let from = 0;
  const goOn = (to: number, clip?: PlacedClip) => {
    if (to > from) stretches.push({ clip, from, to });
    from = Math.max(from, to);
  };
  for (const clip of clips) {
    goOn(frameAt(clip.at));
    goOn(frameAt(endOf(clip)), clip);
  }
  goOn(Math.max(frameAt(length), 1));
  return stretches;
}

function areWholeTakes(stretches: Stretch[], facts: ReadonlyMap<string, VideoFacts>): boolean {
  const kinds = stretches.map(({ clip, from, to }) => {
    const video = clip && facts.get(clip.filePath)!;
    if (!video || clip.flipped) return undefined;
    if (Math.max(clip.sourceIn, video.firstAt) * ratio(video.rate) >= 0.5) return undefined;
    // A take's sound often outlasts its pictures a little: then its last one stays.
    const spare = to - from - video.frames;
    return spare >= 0 && spare <= 2 ? video.kind : undefined;
  });
  return kinds[0] !== undefined && kinds.every((kind) => kind === kinds[0]);
}

/** What ffmpeg's concat reader is given. */
export function listOf(pieces: Piece[]): string {
  return pieces
    .map(({ file, duration }) => `file '${file.replaceAll("'", "'\\''")}'\nduration ${duration.toFixed(6)}`)
    .join("\n");
}

interface FilmFrame {
  width: number;
  height: number;
  rate: string;
}

/** Most of the film's time decides. */
function filmFrame(
  clips: PlacedClip[],
  { lines }: Quality,
  facts: ReadonlyMap<string, VideoFacts>,
): FilmFrame {
  const most = (what: (video: VideoFacts) => string) => {
    const seconds = new Map<string, number>();
    for (const { filePath, sourceIn, sourceOut } of clips) {
      const value = what(facts.get(filePath)!);
      seconds.set(value, (seconds.get(value) ?? 0) + sourceOut - sourceIn);
    }
    return [...seconds].sort((a, b) => b[1] - a[1])[0]![0];
  };
  const size = most(({ width, height, pixelAspect }) => `${width * pixelAspect}/${height}`);
  const [width, height] = size.split("/").map(Number) as [number, number];
  const scale = lines ? lines / height : 1;
  const even = (pixels: number) => Math.max(2, 2 * Math.round((pixels * scale) / 2));
  return { width: even(width), height: even(height), rate: most((video) => video.rate) };
}

interface Source {
  input: string[];
  filters: string[];
}

/** A clip's pictures from second `begin` of its file on. Each comes with the frame of the film that is nearest to its time,
 *  so that no picture is more than half a frame away from its sound, whatever the rates are. */
function pictureOf(clip: PlacedClip, video: VideoFacts, begin: number, frame: FilmFrame): Source {
  const [rate, filmRate] = [ratio(video.rate), ratio(frame.rate)];
  const last = video.frames - 1;
  // Never behind the last picture: ffmpeg would make an empty piece and call it done.
  const entry = Math.min(steadyBegin(begin - video.firstAt, video.rate, frame.rate), last / rate);
  const nearest = Math.ceil((entry + 0.5 / filmRate) * rate - 0.001) - 1;
  const shown = Math.min(Math.max(0, nearest), last);
  const from = Math.max(0, video.firstAt + (shown - 0.5) / rate);
  const early = (video.firstAt + entry - from).toFixed(6);
  const size = `${frame.width}:${frame.height}`;
  const colours = video.colours && video.colours !== "bt709" ? ":out_color_matrix=bt709" : "";
  return {
    input: [...(from > 0 ? ["-ss", from.toFixed(6)] : []), "-i", clip.filePath],
    filters: [
      ...(clip.flipped ? ["hflip"] : []),
      `setpts=PTS-(${early})/TB`,
      `fps=${frame.rate}:start_time=0:eof_action=pass`,
      ...(video.pixelAspect === 1 ? [] : ["scale=iw*sar:ih"]),
      // Also where the sizes are equal: it changes nothing then, and a turned video tells the wrong one.
      `scale='${fitted(frame.width, frame.height, "iw/ih")}:${fitted(frame.height, frame.width, "ih/iw")}'${colours}`,
      `pad=${size}:-1:-1`,
    ],
  };
}

/** One side of a picture that fills its frame and keeps its shape, in ffmpeg's words: an even number of pixels. */
function fitted(side: number, other: number, shape: string): string {
  return `2*trunc(min(${side},round(${other}*${shape}))/2)`;
}

/** The moment nearest to `begin` from which on no picture lies half-way between two frames of the film: there the
 *  smallest inaccuracy of a file would show one twice and leave out the next. */
function steadyBegin(begin: number, rate: string, filmRate: string): number {
  const [frames, seconds] = fraction(rate);
  const [filmFrames, filmSeconds] = fraction(filmRate);
  // The pictures lie on so many different places between two frames of the film.
  const places = (frames * filmSeconds) / commonDivisor(frames * filmSeconds, filmFrames * seconds);
  const grid = (filmFrames / filmSeconds) * places;
  const middle = places % 2 === 0 ? 0.5 : 0;
  // What lies in the middle always goes the same way: a long clip is made in several pieces.
  return (Math.round(begin * grid - middle - 0.01) + middle) / grid;
}

function fraction(written: string): [number, number] {
  const [above, below = 1] = written.split("/").map(Number);
  return [above!, below];
}

function commonDivisor(one: number, other: number): number {
  return other === 0 ? one : commonDivisor(other, one % other);
}

function blackOf({ width, height, rate }: FilmFrame): Source {
  return { input: ["-f", "lavfi", "-i", `color=black:s=${width}x${height}:r=${rate}`], filters: [] };
}

const plainPictures = [
  "setsar=1",
  "format=yuv420p",
  "setparams=range=tv:color_primaries=bt709:color_trc=bt709:colorspace=bt709",
];
