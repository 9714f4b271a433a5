import fs from "node:fs";
import path from "node:path";
import { format } from "node:util";

const week = 7 * 24 * 60 * 60 * 1000;
const longestMessage = 20_000;

/** Copies every line of the console into `logs/session-<time>-<pid>.log`. Logging never throws. */
export function startSessionLog(dataFolder: string): void {
  try {
    const folder = path.join(dataFolder, "logs");
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
    removeOldLogs(folder);

    const stamp = new Date().toISOString().replaceAll(":", "-").slice(0, 19);
    const file = path.join(folder, `session-${stamp}-${process.pid}.log`);
    // Written at once: the last lines before an end are the ones that matter.
    const log = fs.openSync(file, "a");
    for (const level of ["log", "warn", "error"] as const) {
      const print = console[level];
      console[level] = (...parts: unknown[]) => {
        quietly(() => print(...parts));
        quietly(() => fs.writeSync(log, logLine(level, parts)));
      };
    }
    console.log(`[session-log] Main-process log → ${file}`);
  } catch (error) {
    console.warn("[session-log] init failed:", error instanceof Error ? error.message : error);
  }
}

function logLine(level: string, parts: unknown[], now = new Date()): string {
  const message = parts.map((part) => (typeof part === "string" ? part : asJson(part))).join(" ");
  return `${now.toISOString()} [${level}] ${message.slice(0, longestMessage)}\n`;
}

/** An error has no fields that JSON shows, so its text is logged. */
function asJson(part: unknown): string {
  if (part instanceof Error) return part.stack ?? part.message;
  return JSON.stringify(part) ?? String(part);
}

function removeOldLogs(folder: string): void {
  for (const name of fs.readdirSync(folder)) {
    if (!name.startsWith("session-") || !name.endsWith(".log")) continue;
    quietly(() => {
      const file = path.join(folder, name);
      if (Date.now() - fs.statSync(file).mtimeMs > week) fs.unlinkSync(file);
    });
  }
}

/** What went wrong outside any request, in `logs/main.log`, which is never pruned. */
function logMainError(dataFolder: string, kind: string, error: unknown, isDevelopment = false): void {
  quietly(() => {
    const text = (error as Error)?.stack ?? format(error);
    const line = `[${new Date().toISOString()}] ${kind}: ${text}`;
    fs.mkdirSync(path.join(dataFolder, "logs"), { recursive: true });
    fs.appendFileSync(path.join(dataFolder, "logs", "main.log"), `${line}\n`);
    if (isDevelopment) console.error(line);
  });
}

/** A terminal that went away must not end the program. */
export function guardConsole(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}

/** The program survives whatever nobody caught; a closed pipe is not even worth a line. */
export function catchStrayErrors(dataFolder: string, isDevelopment: boolean): void {
  process.on("uncaughtException", (error: NodeJS.ErrnoException) => {
    if (error.code === "EPIPE" || error.code === "EBADF") return;
    logMainError(dataFolder, "uncaughtException", error, isDevelopment);
  });
  process.on("unhandledRejection", (reason) => {
    logMainError(dataFolder, "unhandledRejection", reason, isDevelopment);
  });
}

function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // A log that cannot be written must not stop the work it tells of.
  }
}
