import { execFileSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import fs from "node:fs";
import net from "node:net";
import os from "node:os";
import path from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

/** How long a program that is leaving may take: it saves, and its browser ends. */
const longestLeaving = 15_000;

export interface InstanceListener {
  secondInstance(args: string[]): void;
  /** Whoever comes now waits until this program has ended, and then takes its place. */
  isLeaving(): boolean;
}

/** One running program for each application-data folder. The holder keeps three links in it: `SingletonLock`
 *  (to `<host>-<pid>`), `SingletonSocket` (to the socket on which it hears of later starts) and
 *  `SingletonCookie`. Each start listens before it tries for the lock, so whoever has it can be heard. */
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
  const address = socketAddress(folder);
  const server = await listen(address, listener);
  process.once("exit", () => {
    removeLock(folder, (holder) => holder === process.pid);
    fs.rmSync(address, { force: true });
  });
  for (const began = performance.now(); !takeLock(folder, address); await sleep(50)) {
    const answer = await callHolder(folder, args);
    if (answer === "heard" || performance.now() - began > longestLeaving) {
      server.close();
      return false;
    }
    if (answer === "nobody") removeLock(folder, isLeft);
  }
  return true;
}

/** Whether a program holds the lock, busy as it may be. */
export async function isSingleInstanceAlive(folder: string): Promise<boolean> {
  return (await callHolder(folder, null)) !== "nobody";
}

/** The process that the lock names; null when there is none, or one that names nobody. */
export function lockHolder(folder: string): number | null {
  try {
    const pid = Number(fs.readlinkSync(path.join(folder, "SingletonLock")).split("-").at(-1));
    return Number.isInteger(pid) && pid > 0 ? pid : null;
  } catch {
    return null;
  }
}

/** Removes the lock if its holder is one that has left it. Two must not do that at once: the second would remove the
 *  lock that was taken after the first. */
export function removeLock(folder: string, isLeft: (holder: number | null) => boolean): void {
  const alone = path.join(folder, "SingletonRemoval");
  try {
    fs.mkdirSync(alone);
  } catch {
    // Another start is removing the lock already. If it has been for more than five seconds, it has died.
    const began = fs.statSync(alone, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
    if (Date.now() - began > 5000) fs.rmSync(alone, { recursive: true, force: true });
    return;
  }
  // The lock goes last: until then nobody takes it and puts links of its own there. Where none is, somebody may be taking
  // it in this moment.
  const links = ["SingletonSocket", "SingletonCookie", "SingletonLock"];
  const isLocked = fs.lstatSync(path.join(folder, "SingletonLock"), { throwIfNoEntry: false }) !== undefined;
  if (isLocked && isLeft(lockHolder(folder))) {
    for (const name of links) fs.rmSync(path.join(folder, name), { force: true });
  }
  fs.rmSync(alone, { recursive: true, force: true });
}

/** This process has no lock yet: one that names it is from an earlier process of the same number. */
function isLeft(holder: number | null): boolean {
  return holder === null || holder === process.pid || !isRunning(holder);
}

export function isRunning(pid: number): boolean {
  try {
    return pid > 0 && process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** What a process was started with; empty when it has ended. */
export function commandOf(pid: number): string {
  try {
    if (process.platform === "linux") return fs.readFileSync(`/proc/${pid}/cmdline`, "utf8");
    return execFileSync("/bin/ps", ["-ww", "-p", String(pid), "-o", "command="], { encoding: "utf8" });
  } catch {
    return "";
  }
}

function takeLock(folder: string, address: string): boolean {
  try {
    fs.symlinkSync(`${os.hostname()}-${process.pid}`, path.join(folder, "SingletonLock"));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EEXIST") return false;
    throw error;
  }
  for (const [name, target] of [
    ["SingletonSocket", address],
    ["SingletonCookie", randomUUID()],
  ] as const) {
    fs.rmSync(path.join(folder, name), { force: true });
    fs.symlinkSync(target, path.join(folder, name));
  }
  for (const name of fs.readdirSync(folder)) {
    const [, pid] = /^instance-(\d+)-.*\.socket$/.exec(name) ?? [];
    if (pid && !isRunning(Number(pid))) fs.rmSync(path.join(folder, name), { force: true });
  }
  return true;
}

function listen(address: string, { secondInstance, isLeaving }: InstanceListener): Promise<net.Server> {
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
  fs.rmSync(address, { force: true });
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, () => resolve(server));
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
  const own = path.join(folder, `instance-${process.pid}-${randomUUID().slice(0, 4)}.socket`);
  if (Buffer.byteLength(own) < 100) return own;
  return path.join(fs.mkdtempSync(path.join(os.tmpdir(), "studio-")), "instance.socket");
}
