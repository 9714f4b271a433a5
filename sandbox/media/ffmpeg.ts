import { execFile } from "node:child_process";
import { rmSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { availableParallelism, tmpdir } from "node:os";
import path from "node:path";
import { findPrograms } from "../../system/programs.mjs";

const ffmpegPath = findPrograms("ffmpeg")[0] ?? "ffmpeg";

/** Runs ffmpeg to its end and gives what it wrote to its standard output. Never longer than a minute, and never more
 *  of them at once than the machine has cores for. */
export async function ffmpeg(
  args: string[],
  { input, folder }: { input?: Uint8Array; folder?: string } = {},
) {
  return run(ffmpegPath, ["-hide_banner", "-v", "error", "-nostdin", "-y", ...args], { input, folder });
}

/** Runs a tool of the same kind under the same limits. */
export async function run(
  program: string,
  args: string[],
  { input, folder }: { input?: Uint8Array; folder?: string } = {},
): Promise<Buffer> {
  await freePlace();
  try {
    return await new Promise((resolve, reject) => {
      const child = execFile(
        program,
        args,
        { cwd: folder, encoding: "buffer", maxBuffer: 1 << 30, timeout: 60_000, killSignal: "SIGKILL" },
        (error, output, complaints) =>
          error
            ? reject(new Error(`${path.basename(program)}: ${complaints.toString().trim() || error.message}`))
            : resolve(output),
      );
      // A child that ends before it has read everything is reported by its exit, not by the broken pipe.
      child.stdin?.on("error", () => {});
      child.stdin?.end(input);
    });
  } finally {
    running--;
    waiting.shift()?.();
  }
}

/** Gives `work` a folder of its own that is gone afterwards. Files in it can be named without their path. */
export async function inWorkFolder<T>(work: (folder: string) => Promise<T>): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), "studio-sandbox-"));
  workFolders.add(folder);
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true });
    workFolders.delete(folder);
  }
}

/** The sandbox ends with the studio, whatever it is making then. */
const workFolders = new Set<string>();
process.once("exit", () => {
  for (const folder of workFolders) rmSync(folder, { recursive: true, force: true });
});

const atOnce = Math.max(2, Math.min(6, availableParallelism()));
let running = 0;
const waiting: (() => void)[] = [];

async function freePlace() {
  while (running >= atOnce) await new Promise<void>((resolve) => waiting.push(resolve));
  running++;
}
