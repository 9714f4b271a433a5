import fs from "node:fs";
import path from "node:path";
import { randomTail } from "../../../common/identifiers.ts";

/** The unfinished parts of an export lie in a hidden folder beside it: they can be gigabytes, and the system's own
 *  folder for such things may lie in memory. */
export async function withWorkplace<Answer>(
  folder: string,
  work: (inWorkplace: (name: string) => string) => Promise<Answer>,
): Promise<Answer> {
  fs.mkdirSync(folder, { recursive: true });
  removeRemains(folder);
  const workplace = path.join(folder, `${prefix}${process.pid}-${randomTail()}`);
  fs.mkdirSync(workplace);
  try {
    return await work((name) => path.join(workplace, name));
  } finally {
    fs.rmSync(workplace, { recursive: true, force: true, maxRetries: 5 });
  }
}

const prefix = ".unfinished-film-";
const dayMs = 24 * 3600_000;

/** What a studio left that was killed. */
function removeRemains(folder: string): void {
  for (const name of fs.readdirSync(folder)) {
    if (!name.startsWith(prefix)) continue;
    const remains = path.join(folder, name);
    const isOld = Date.now() - (fs.statSync(remains, { throwIfNoEntry: false })?.mtimeMs ?? 0) > dayMs;
    if (!isOld && isRunning(Number.parseInt(name.slice(prefix.length), 10))) continue;
    fs.rmSync(remains, { recursive: true, force: true });
  }
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    // It may be another user's.
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}
