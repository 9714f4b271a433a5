import fs from "node:fs";
import path from "node:path";

/** Removes what was in the making when an earlier run was killed. What is younger than this run may be a clip that was
 *  paid for and is on its way. Links aren't followed: a whole disk may lie behind one, or the folder above it. */
export async function removeLeftovers(folder: string): Promise<void> {
  const runBegan = Date.now() - process.uptime() * 1000;
  if ((await stateOf(folder))?.isSymbolicLink()) return;
  const entries = await fs.promises.readdir(folder, { recursive: true, withFileTypes: true }).catch(() => []);
  for (const entry of entries) {
    if (!entry.isFile() || !isInTheMaking(entry.name)) continue;
    const file = path.join(entry.parentPath, entry.name);
    const stats = await stateOf(file);
    if (stats && stats.mtimeMs < runBegan) await fs.promises.rm(file, { force: true }).catch(() => {});
  }
}

function isInTheMaking(name: string): boolean {
  return /^\.(unfinished|import)-|^\.part-.*\.mp4$|\.(jpg|png)\.raw$/.test(name);
}

function stateOf(place: string): Promise<fs.Stats | null> {
  return fs.promises.lstat(place).catch(() => null);
}
