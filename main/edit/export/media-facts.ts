import { describeMedia, findFfprobe, onlyMedia } from "../../media/ffmpeg.ts";
import { runProgram } from "../../media/run-program.ts";

/** What an export has to know of a file before it takes pictures and sound from it. */
export interface MediaFacts {
  /** How many channels its sound has; 0 without any. */
  channels: number;
  /** Missing in a file without pictures. */
  video?: VideoFacts;
}

export interface VideoFacts {
  /** As it is seen: a phone's video may lie on its side. */
  width: number;
  height: number;
  /** Pictures a second, as ffmpeg writes them: "30000/1001". */
  rate: string;
  /** How many pictures it has, not one too many. */
  frames: number;
  /** When its first picture comes, in seconds from the beginning of the file. */
  firstAt: number;
  /** Width to height of a pixel. */
  pixelAspect: number;
  /** How its colours are written. */
  colours?: string;
  /** Videos for which this is the same can be joined as they are. */
  kind?: string;
}

export async function mediaFacts(file: string): Promise<MediaFacts> {
  const ffprobe = findFfprobe();
  if (!ffprobe) return describedFacts(await describeMedia(file));
  const question = ["-v", "error", "-show_data_hash", "md5", "-show_streams", "-show_format", "-of", "json"];
  const { output } = await runProgram(ffprobe, [...onlyMedia, ...question, file], { timeLimit: 60_000 });
  return probedFacts(JSON.parse(output) as Probe);
}

interface Probe {
  streams: Stream[];
  format: { start_time?: string; duration?: string };
}

interface Stream {
  codec_type: string;
  codec_name?: string;
  channels?: number;
  width: number;
  height: number;
  r_frame_rate: string;
  avg_frame_rate: string;
  time_base: string;
  start_time?: string;
  duration?: string;
  nb_frames?: string;
  sample_aspect_ratio?: string;
  color_space?: string;
  extradata_hash?: string;
  side_data_list?: { rotation?: number }[];
}

function probedFacts({ streams, format }: Probe): MediaFacts {
  const channels = streams.find((stream) => stream.codec_type === "audio")?.channels ?? 0;
  const video = streams.find((stream) => stream.codec_type === "video");
  return { channels, video: video && probedVideo(video, format) };
}

function probedVideo(video: Stream, format: Probe["format"]): VideoFacts {
  const rate = steadyRate(video);
  const turned = video.side_data_list?.find(({ rotation }) => rotation)?.rotation ?? 0;
  const [width, height] =
    Math.abs(turned) % 180 === 90 ? [video.height, video.width] : [video.width, video.height];
  const seconds = Number(video.duration ?? format.duration ?? 0);
  const pixelAspect = ratio(video.sample_aspect_ratio?.replace(":", "/")) || 1;
  const isPlain = video.codec_name === "h264" && !turned && pixelAspect === 1 && video.extradata_hash;
  return {
    ...{ width, height, rate, pixelAspect },
    frames: Math.max(1, Number(video.nb_frames) || Math.floor(seconds * ratio(rate)) - 1),
    firstAt: Math.max(0, Number(video.start_time ?? 0) - Number(format.start_time ?? 0)),
    colours: coloursOf(video),
    kind: isPlain ? `${video.extradata_hash} ${video.time_base} ${rate}` : undefined,
  };
}

/** A file that doesn't say it is understood as the monitor does: small pictures like the television of their time. */
function coloursOf({ color_space: named, height }: Stream): string {
  return named && named !== "unknown" ? named : height < 720 ? "smpte170m" : "bt709";
}

/** Without ffprobe: ffmpeg's own words about a file tell less. */
function describedFacts(description: string): MediaFacts {
  const sound = /Stream #.*: Audio:.*/.exec(description)?.[0];
  const channels = sound ? (sound.includes("5.1") ? 6 : 2) : 0;
  const line = /Stream #.*: Video:.*/.exec(description)?.[0] ?? "";
  const [, width, height] = /, (\d+)x(\d+)/.exec(line) ?? [];
  if (!width || !height) return { channels };
  const [, hours, minutes, seconds] = /Duration: (\d+):(\d+):([\d.]+)/.exec(description) ?? [];
  const length = Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds) || 0;
  const rate = nearestRate(Number(/([\d.]+) fps/.exec(line)?.[1] ?? 24));
  const frames = Math.max(1, Math.floor(length * ratio(rate)) - 1);
  const size = { width: Number(width), height: Number(height) };
  return { channels, video: { ...size, rate, frames, pixelAspect: 1, firstAt: 0 } };
}

/** A phone films faster and slower as the light allows: then the usual rate that is nearest. */
function steadyRate({ r_frame_rate, avg_frame_rate }: Stream): string {
  const [steady, average] = [ratio(r_frame_rate), ratio(avg_frame_rate)];
  if (steady > 0 && (!average || Math.abs(steady - average) < 0.01)) return r_frame_rate;
  return nearestRate(average || 24);
}

const usualRates = ["24000/1001", "24/1", "25/1", "30000/1001", "30/1", "48/1", "50/1", "60000/1001", "60/1"];

function nearestRate(rate: number): string {
  const distance = (usual: string) => Math.abs(ratio(usual) - rate);
  return usualRates.reduce((nearest, usual) => (distance(usual) < distance(nearest) ? usual : nearest));
}

/** "30000/1001" as a number; 0 for what is none. */
export function ratio(written = ""): number {
  const [above, below = 1] = written.split("/").map(Number);
  return above! / below || 0;
}
