import { execFileSync } from "node:child_process";
import fs from "node:fs";
import { isSingleInstanceAlive, lockHolder, removeLock } from "../../desktop/single-instance.ts";

/** Removes the single-instance lock that a crash left behind. A live instance keeps its lock whatever else seems
 *  to speak against it: two main processes would write one film. */
export async function clearStaleSingletonLock(dataFolder: string): Promise<void> {
  const pid = lockHolder(dataFolder);
  if (pid === null || (pid !== process.pid && runsThisProgram(pid))) return;
  if (await isSingleInstanceAlive(dataFolder)) return;
  // Another start may have cleared the lock and taken it since we looked.
  removeLock(dataFolder, (holder) => holder === pid);
}

/** Whether a process of this id runs the same executable as we do. */
function runsThisProgram(pid: number): boolean {
  try {
    process.kill(pid, 0);
    // `ps` prints only the last part of the path there. What this user may not look at is another user's.
    if (process.platform === "linux") return fs.readlinkSync(`/proc/${pid}/exe`) === process.execPath;
  } catch {
    return false;
  }
  try {
    const output = execFileSync("/bin/ps", ["-p", String(pid), "-o", "comm="], { encoding: "utf8" }).trim();
    return output === "" || output === process.execPath;
  } catch {
    return true;
  }
}
