import { spawn } from "node:child_process";
import path from "node:path";

export interface ProgramOptions {
  /** Milliseconds without a word from the program after which it is stopped: long work that goes on may last.
   *  Half an hour when not given. */
  timeLimit?: number;
  /** Receives what the program reports while it runs. */
  onReport?: (text: string) => void;
  /** Stops it at once. */
  signal?: AbortSignal;
}

export interface ProgramOutput {
  /** Standard output, at most its last million characters. */
  output: string;
  /** Error output, likewise; ffmpeg writes everything it has to say there. */
  report: string;
}

/** A program that ended badly. */
export class ProgramError extends Error {
  /** Null when the program was stopped by a signal. */
  readonly exitCode: number | null;
  readonly report: string;

  constructor(program: string, exitCode: number | null, report: string) {
    const reason = report
      .trim()
      .split(/[\r\n]+/)
      .slice(-2)
      .join(" ");
    super(`${path.basename(program)} ended with ${exitCode ?? "a signal"}${reason && `: ${reason}`}`);
    this.exitCode = exitCode;
    this.report = report;
  }
}

const keptCharacters = 1_000_000;
const running = new Set<ReturnType<typeof spawn>>();

process.on("exit", () => {
  for (const child of running) child.kill("SIGKILL");
});

/** Runs a program to its end, without a shell and without input. It never outlives the studio. */
export function runProgram(
  program: string,
  args: string[],
  { timeLimit = 30 * 60_000, onReport, signal }: ProgramOptions = {},
): Promise<ProgramOutput> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      stdio: ["ignore", "pipe", "pipe"],
      signal,
      killSignal: "SIGKILL",
    });
    running.add(child);
    let output = "";
    let report = "";

    const timer = setTimeout(() => {
      child.kill("SIGKILL");
      reject(new Error(`${path.basename(program)} was stopped after ${timeLimit / 1000} seconds`));
    }, timeLimit);
    const end = () => {
      clearTimeout(timer);
      running.delete(child);
    };

    child.stdout.setEncoding("utf8").on("data", (text: string) => {
      output = (output + text).slice(-keptCharacters);
      timer.refresh();
    });
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      report = (report + text).slice(-keptCharacters);
      timer.refresh();
      onReport?.(text);
    });
    child.on("error", (error) => {
      end();
      reject(error);
    });
    child.on("close", (exitCode) => {
      end();
      if (exitCode === 0) resolve({ output, report });
      else reject(new ProgramError(program, exitCode, report));
    });
  });
}
