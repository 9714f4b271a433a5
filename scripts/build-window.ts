import fs from "node:fs";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "..");
const folder = path.join(root, "dist/window");
const sources = ["ui", "bridge", "common", "package-lock.json"];

/** Builds the window when its sources are newer than what was built last. */
export async function buildWindow(): Promise<void> {
  const builtAt = fs.statSync(path.join(folder, "index.html"), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (builtAt > Math.max(...sources.map((source) => newestChange(path.join(root, source))))) return;
  const { build } = await import("vite");
  const begun = new Date();
  const fresh = `${folder}-${process.pid}`;
  try {
    await build({
      configFile: path.join(root, "ui/vite.config.ts"),
      logLevel: "error",
      build: { outDir: fresh },
    });
    fs.utimesSync(path.join(fresh, "index.html"), begun, begun);
    replaceWindow(fresh);
  } finally {
    fs.rmSync(fresh, { recursive: true, force: true });
  }
}

/** A studio that runs meanwhile may load its page at any moment, so the page itself changes last, and what the one
 *  before it needs stays for a day. */
function replaceWindow(fresh: string): void {
  const assets = path.join(folder, "assets");
  fs.mkdirSync(assets, { recursive: true });
  for (const name of fs.readdirSync(path.join(fresh, "assets"))) {
    fs.renameSync(path.join(fresh, "assets", name), path.join(assets, name));
  }
  fs.renameSync(path.join(fresh, "index.html"), path.join(folder, "index.html"));
  const yesterday = Date.now() - 24 * 3600_000;
  for (const name of fs.readdirSync(assets)) {
    const file = path.join(assets, name);
    if (fs.statSync(file).mtimeMs < yesterday) fs.rmSync(file, { force: true });
  }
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
