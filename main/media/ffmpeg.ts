import { spawnSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { type ProgramOptions, type ProgramOutput, runProgram } from "./run-program.ts";

/** Where package managers put programs that an app started from the desktop misses on its search path. */
const packagedPrograms = ["/opt/homebrew/bin", "/usr/local/bin"];

export const ffmpegPath = findFfmpeg();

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
  if (ffprobePath === undefined) {
    const candidates = [...packagedPrograms.map((folder) => path.join(folder, "ffprobe")), "ffprobe"];
    ffprobePath = candidates.find(works) ?? null;
  }
  return ffprobePath;
}

function works(program: string): boolean {
  if (path.isAbsolute(program) && !fs.existsSync(program)) return false;
  return spawnSync(program, ["-version"], { stdio: "ignore", timeout: 10_000 }).status === 0;
}

function findFfmpeg(): string {
  const folders = [...(process.env.PATH ?? "").split(path.delimiter), ...packagedPrograms];
  const folder = folders.find((folder) => folder && fs.existsSync(path.join(folder, "ffmpeg")));
  return folder ? path.join(folder, "ffmpeg") : "ffmpeg";
}
