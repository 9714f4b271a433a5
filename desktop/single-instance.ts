import { randomUUID } from "node:crypto";
import fs from "node:fs";
import net from "node:net";
import os from "node:os";
import path from "node:path";

/** One running program for each application-data folder. The holder keeps three links in it: `SingletonLock`
 *  (to `<host>-<pid>`), `SingletonSocket` (to the socket on which it hears of later starts) and
 *  `SingletonCookie`. */
export async function requestSingleInstanceLock(
  folder: string,
  args: string[],
  onSecondInstance: (args: string[]) => void,
): Promise<boolean> {
  fs.mkdirSync(folder, { recursive: true });
  const lock = path.join(folder, "SingletonLock");
  for (let attempt = 0; attempt < 20; attempt++) {
    try {
      fs.symlinkSync(`${os.hostname()}-${process.pid}`, lock);
      await listen(folder, onSecondInstance);
      return true;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
    // The holder may have only just started, or be on its way out.
    if (await handOver(folder, args)) return false;
    if (!fs.existsSync(lock) && !isLink(lock)) continue;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  return false;
}

/** Whether somebody answers on the holder's socket. */
export function isSingleInstanceAlive(folder: string): Promise<boolean> {
  return handOver(folder, null);
}

function listen(folder: string, onSecondInstance: (args: string[]) => void): Promise<void> {
  const address = socketAddress(folder);
  const links = ["SingletonSocket", "SingletonCookie"].map((name) => path.join(folder, name));
  for (const link of links) fs.rmSync(link, { force: true });
  fs.rmSync(address, { force: true });

  const server = net.createServer((caller) => {
    let text = "";
    caller.setEncoding("utf8");
    caller.on("data", (piece) => {
      text += piece;
      if (!text.endsWith("\n")) return;
      caller.end("yes\n");
      const args = JSON.parse(text) as string[] | null;
      if (args) onSecondInstance(args);
    });
    caller.on("error", () => {});
  });
  server.unref();
  process.once("exit", () => {
    for (const file of [...links, path.join(folder, "SingletonLock"), address])
      fs.rmSync(file, { force: true });
  });
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, () => {
      fs.symlinkSync(address, links[0] as string);
      fs.symlinkSync(randomUUID(), links[1] as string);
      resolve();
    });
  });
}

/** Gives the holder these arguments; false when nobody answers. */
function handOver(folder: string, args: string[] | null): Promise<boolean> {
  return new Promise((resolve) => {
    let address: string;
    try {
      address = fs.readlinkSync(path.join(folder, "SingletonSocket"));
    } catch {
      resolve(false);
      return;
    }
    const caller = net.connect(address, () => caller.write(`${JSON.stringify(args)}\n`));
    caller.setTimeout(1000, () => caller.destroy());
    caller.on("data", () => {
      resolve(true);
      caller.destroy();
    });
    caller.on("error", () => resolve(false));
    caller.on("close", () => resolve(false));
  });
}

/** A socket's address is limited to about a hundred characters, which a long home folder exceeds. */
function socketAddress(folder: string): string {
  const own = path.join(folder, "instance.socket");
  if (own.length < 100) return own;
  return path.join(fs.mkdtempSync(path.join(os.tmpdir(), "studio-")), "instance.socket");
}

function isLink(file: string): boolean {
  return fs.lstatSync(file, { throwIfNoEntry: false }) !== undefined;
}
