import fs from "node:fs";
import path from "node:path";

/** Removes what was in the making when an earlier run was killed. What is younger than this run may be a clip that was
 *  paid for and is on its way. Links aren't followed: a whole disk may lie behind one, or the folder above it. */
export async function removeLeftovers(folder: string): Promise<void> {
  const runBegan = Date.now() - process.uptime() * 1000;
  if ((await stateOf(folder))?.isSymbolicLink()) return;
  const entries = await fs.promises.readdir(folder, { recursive: true, withFileTypes: true }).catch(() => []);
  for (const entry of entries) {
    if (!entry.isFile()) continue;
    // The film may be open on another computer, which speaks its lines just now.
    const latest = isInTheMaking(entry.name) ? runBegan : isLostSpeech(entry) ? runBegan - aDay : 0;
    if (!latest) continue;
    const file = path.join(entry.parentPath, entry.name);
    const stats = await stateOf(file);
    if (stats && stats.mtimeMs < latest) await fs.promises.rm(file, { force: true }).catch(() => {});
  }
}

const aDay = 24 * 60 * 60_000;

function isInTheMaking(name: string): boolean {
  return /^\.(unfinished|import)-|^\.part-.*\.mp4$|\.(jpg|png)\.raw$/.test(name);
}

/** What was said for a take that never came. Clips on their way still need theirs: the list of orders names it. */
function isLostSpeech({ name, parentPath }: fs.Dirent): boolean {
  if (path.basename(path.dirname(parentPath)) !== "Takes") return false;
  if (!/^(line_\d{3}_.*|speech)_\d+\.(mp3|m4a)$/.test(name)) return false;
  const orders = path.join(parentPath, "orders.json");
  return !fs.existsSync(orders) || !fs.readFileSync(orders, "utf8").includes(`"${name}"`);
}

function stateOf(place: string): Promise<fs.Stats | null> {
  return fs.promises.lstat(place).catch(() => null);
}
