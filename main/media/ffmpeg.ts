import { spawnSync } from "node:child_process";
import { findPrograms } from "../../system/programs.mjs";
import { type ProgramOptions, type ProgramOutput, runProgram } from "./run-program.ts";

const ffmpegPath = findPrograms("ffmpeg")[0] ?? "ffmpeg";

export function runFfmpeg(args: string[], options?: ProgramOptions): Promise<ProgramOutput> {
  return runProgram(ffmpegPath, args, options);
}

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
