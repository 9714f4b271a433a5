import fs from "node:fs";
import path from "node:path";
import type { BuildEnvironmentOptions } from "vite";

const root = path.resolve(import.meta.dirname, "..");
const folder = path.join(root, "dist/window");
const sources = ["ui", "bridge", "common", "package-lock.json", "scripts/build-window.ts"];

/** Builds the window when its sources are newer than what was built last. */
export async function buildWindow(): Promise<void> {
  const builtAt = fs.statSync(path.join(folder, "index.html"), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (builtAt > Math.max(...sources.map((source) => newestChange(path.join(root, source))))) return;
  const begun = new Date();
  const fresh = `${folder}-${process.pid}`;
  try {
    await buildPages({ outDir: fresh });
    fs.utimesSync(path.join(fresh, "index.html"), begun, begun);
    replaceWindow(fresh);
  } finally {
    fs.rmSync(fresh, { recursive: true, force: true });
  }
}

/** Builds pages of the window's sources as users get them, whoever asks. Vite goes by `NODE_ENV` alone: with the one
 *  that tests have, React would be its development build, several times as slow. */
export async function buildPages(options: BuildEnvironmentOptions): Promise<void> {
  const { build } = await import("vite");
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  try {
    await build({ configFile: path.join(root, "ui/vite.config.ts"), logLevel: "error", build: options });
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = NODE_ENV;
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
