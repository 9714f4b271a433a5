import fs from "node:fs";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "..");
const built = path.join(root, "dist/window/index.html");
const sources = ["ui", "bridge", "common", "package-lock.json"];

/** Builds the window when its sources are newer than what was built last. */
export async function buildWindow(): Promise<void> {
  const builtAt = fs.statSync(built, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (builtAt > Math.max(...sources.map((source) => newestChange(path.join(root, source))))) return;
  const { build } = await import("vite");
  await build({ configFile: path.join(root, "ui/vite.config.ts"), logLevel: "error" });
}

function newestChange(place: string): number {
  const stat = fs.statSync(place);
  if (!stat.isDirectory()) return stat.mtimeMs;
  // A folder's own time tells of files that were removed.
  let newest = stat.mtimeMs;
  for (const entry of fs.readdirSync(place, { withFileTypes: true })) {
    if (/\.test\.tsx?$/.test(entry.name)) continue;
    newest = Math.max(newest, newestChange(path.join(place, entry.name)));
  }
  return newest;
}
