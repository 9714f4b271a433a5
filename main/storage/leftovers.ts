import fs from "node:fs";
import path from "node:path";

/** Removes what downloads and imports left behind when an earlier run was killed. What is younger than this run may be
 *  a clip that was paid for and is on its way. */
export async function removeLeftovers(folder: string): Promise<void> {
  const runBegan = Date.now() - process.uptime() * 1000;
  const names = await fs.promises.readdir(folder, { recursive: true }).catch(() => []);
  for (const name of names) {
    if (!/^\.(unfinished|import)-/.test(path.basename(name))) continue;
    const file = path.join(folder, name);
    const stats = await fs.promises.lstat(file).catch(() => null);
    if (stats && stats.mtimeMs < runBegan) await fs.promises.rm(file, { force: true }).catch(() => {});
  }
}
