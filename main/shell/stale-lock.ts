import { execFileSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { isSingleInstanceAlive } from "../../desktop/single-instance.ts";

const lockFiles = ["SingletonLock", "SingletonSocket", "SingletonCookie"];

/** Removes the single-instance lock that a crash left behind. A live instance keeps its lock whatever else seems
 *  to speak against it: two main processes would write one film. */
export async function clearStaleSingletonLock(dataFolder: string): Promise<void> {
  const lock = path.join(dataFolder, "SingletonLock");
  const pid = holderOf(lock);
  if (pid === null || (isThisProgram(pid) && pid !== process.pid)) return;
  if (await isSingleInstanceAlive(dataFolder)) return;
  // Another start may have cleared the lock and taken it since we looked.
  if (holderOf(lock) !== pid) return;
  for (const name of lockFiles) fs.rmSync(path.join(dataFolder, name), { force: true });
}

function holderOf(lock: string): number | null {
  try {
    const pid = Number(fs.readlinkSync(lock).split("-").at(-1));
    return Number.isInteger(pid) && pid > 0 ? pid : null;
  } catch {
    return null;
  }
}

/** Whether a process of this id runs the same executable as we do. */
function isThisProgram(pid: number): boolean {
  try {
    process.kill(pid, 0);
  } catch {
    return false;
  }
  if (process.platform === "linux") {
    // `ps` prints only "node" here, and other programs run on the same Node.
    try {
      const script = (id: number | "self") => fs.readFileSync(`/proc/${id}/cmdline`, "utf8").split("\0")[1];
      return (
        fs.readlinkSync(`/proc/${pid}/exe`) === fs.readlinkSync("/proc/self/exe") &&
        // Empty where the program was started by a link.
        ["", script("self")].includes(script(pid))
      );
    } catch {
      return true;
    }
  }
  try {
    const output = execFileSync("/bin/ps", ["-p", String(pid), "-o", "comm="], { encoding: "utf8" }).trim();
    return output === "" || output === process.execPath;
  } catch {
    return true;
  }
}
