import { randomUUID } from "node:crypto";
import fs from "node:fs";
import net from "node:net";
import os from "node:os";
import path from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

const lockFiles = ["SingletonLock", "SingletonSocket", "SingletonCookie"];

/** How long a lock counts although nobody hears on its socket: its holder has only just started. */
const patience = 2000;
/** How long a program that is leaving may take: it saves, and its browser ends. */
const longestLeaving = 15_000;

export interface InstanceListener {
  secondInstance(args: string[]): void;
  /** Whoever comes now waits until this program has ended, and then takes its place. */
  isLeaving(): boolean;
}

/** One running program for each application-data folder. The holder keeps three links in it: `SingletonLock`
 *  (to `<host>-<pid>`), `SingletonSocket` (to the socket on which it hears of later starts) and
 *  `SingletonCookie`. */
export async function requestSingleInstanceLock(
  folder: string,
  args: string[],
  listener: InstanceListener,
): Promise<boolean> {
  try {
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
  } catch (error) {
    throw new Error(`Nothing can be written into "${folder}".`, { cause: error });
  }
  const lock = path.join(folder, "SingletonLock");
  const began = performance.now();
  for (;;) {
    try {
      fs.symlinkSync(`${os.hostname()}-${process.pid}`, lock);
      await listen(folder, listener);
      return true;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
    const waited = performance.now() - began;
    const answer = await callHolder(folder, args);
    if (answer === "heard" || (answer === "leaving" && waited > longestLeaving)) return false;
    if (answer === "nobody" && waited > patience) removeLock(folder);
    else await sleep(50);
  }
}

/** Whether a program holds the lock, busy as it may be. */
export async function isSingleInstanceAlive(folder: string): Promise<boolean> {
  return (await callHolder(folder, null)) !== "nobody";
}

export function removeLock(folder: string): void {
  for (const name of lockFiles) fs.rmSync(path.join(folder, name), { force: true });
}

function listen(folder: string, { secondInstance, isLeaving }: InstanceListener): Promise<void> {
  const address = socketAddress(folder);
  const [, socketLink = "", cookieLink = ""] = lockFiles.map((name) => path.join(folder, name));
  for (const file of [socketLink, cookieLink, address]) fs.rmSync(file, { force: true });

  const server = net.createServer((caller) => {
    let text = "";
    caller.setEncoding("utf8");
    caller.on("data", (piece) => {
      text += piece;
      if (!text.endsWith("\n")) return;
      const args = JSON.parse(text) as string[] | null;
      if (isLeaving()) return void caller.end("leaving");
      caller.end("heard");
      if (args) secondInstance(args);
    });
    caller.on("error", () => {});
  });
  server.unref();
  process.once("exit", () => {
    removeLock(folder);
    fs.rmSync(address, { force: true });
  });
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, () => {
      fs.symlinkSync(address, socketLink);
      fs.symlinkSync(randomUUID(), cookieLink);
      resolve();
    });
  });
}

/** Gives the holder these arguments. The system itself accepts the call while the holder is busy, and keeps the
 *  arguments for it. */
function callHolder(folder: string, args: string[] | null): Promise<"heard" | "leaving" | "nobody"> {
  return new Promise((resolve) => {
    let address: string;
    try {
      address = fs.readlinkSync(path.join(folder, "SingletonSocket"));
    } catch {
      resolve("nobody");
      return;
    }
    const caller = net.connect(address, () => {
      caller.write(`${JSON.stringify(args)}\n`);
      caller.setTimeout(2000, () => {
        resolve("heard");
        caller.destroy();
      });
      // It ended before it could answer.
      caller.on("close", () => resolve("leaving"));
    });
    caller.on("data", (answer) => resolve(String(answer) === "leaving" ? "leaving" : "heard"));
    caller.on("error", () => resolve("nobody"));
  });
}

/** A socket's address is limited to about a hundred characters, which a long home folder exceeds. */
function socketAddress(folder: string): string {
  const own = path.join(folder, "instance.socket");
  if (Buffer.byteLength(own) < 100) return own;
  return path.join(fs.mkdtempSync(path.join(os.tmpdir(), "studio-")), "instance.socket");
}
