import { spawnSync } from "node:child_process";
import { findPrograms } from "../../system/programs.mjs";
import { type ProgramOptions, type ProgramOutput, runProgram } from "./run-program.ts";

const ffmpegPath = findPrograms("ffmpeg")[0] ?? "ffmpeg";

export function runFfmpeg(args: string[], options?: ProgramOptions): Promise<ProgramOutput> {
  let hasFormat = false;
  const guarded = args.flatMap((arg) => {
    if (arg === "-f") hasFormat = true;
    if (arg !== "-i") return arg;
    const input = hasFormat ? [arg] : [...onlyMedia, arg];
    hasFormat = false;
    return input;
  });
  return runProgram(ffmpegPath, guarded, options);
}

/** Comes before a file whose format ffmpeg finds out by itself. In a film that somebody sent, a clip may be a list of
 *  other files, and ffmpeg would film the letters of this user's texts. */
export const onlyMedia = [
  "-format_whitelist",
  [
    "mov,matroska,avi,mpegts,mpeg,mpegvideo,m4v,h264,hevc,av1,obu,ivf,vc1,asf,flv,mxf,gxf,dv,ogg,nut,rm,yuv4mpegpipe",
    "mp3,aac,loas,ac3,eac3,dts,truehd,mlp,wav,w64,aiff,caf,flac,amr,ape,wv,tta,au,xwma",
    "image2,gif,apng,jpeg_pipe,png_pipe,webp_pipe,bmp_pipe,tiff_pipe,j2k_pipe,jpegxl_pipe,jpegxl_anim,psd_pipe,exr_pipe",
    "dpx_pipe,hdr_pipe,sgi_pipe,dds_pipe,qoi_pipe",
  ].join(","),
];

/** What ffmpeg says about a file: its streams, sizes and length. Asked without an output it always ends
 *  with an error, which is not one here. */
export async function describeMedia(file: string): Promise<string> {
  try {
    return (await runFfmpeg(["-i", file], { timeLimit: 60_000 })).report;
  } catch (error) {
    return (error as { report?: string }).report ?? "";
  }
}

let ffprobePath: string | null | undefined;

/** The machine's ffprobe, or null. It is looked for once; one installed later is found after a restart. */
export function findFfprobe(): string | null {
  if (ffprobePath === undefined) ffprobePath = findPrograms("ffprobe").find(works) ?? null;
  return ffprobePath;
}

function works(program: string): boolean {
  return spawnSync(program, ["-version"], { stdio: "ignore", timeout: 10_000 }).status === 0;
}
