import fs from "node:fs";
import path from "node:path";
import type { BuildEnvironmentOptions } from "vite";

const root = path.resolve(import.meta.dirname, "..");
const sources = ["ui", "bridge", "common", "package-lock.json", "scripts/build-window.ts"];

/** Builds the window when its sources are newer than what was built last. */
export function buildWindow(): Promise<void> {
  return buildPages(path.join(root, "dist/window"), ["index.html"]);
}

/** The same for any pages in `ui/`, into any folder. The modules are those that others may import too, as
 *  `assets/stores-project.js`. */
export async function buildPages(
  folder: string,
  pages: string[],
  { modules = [], ...options }: BuildEnvironmentOptions & { modules?: string[] } = {},
): Promise<void> {
  const nameOf = (file: string) => file.replace(/\.\w+$/, "").replaceAll("/", "-");
  const named = modules.map(nameOf);
  const built = [...pages, ...named.map((name) => `assets/${name}.js`)].map((file) =>
    fs.statSync(path.join(folder, file), { throwIfNoEntry: false }),
  );
  const builtAt = Math.min(...built.map((file) => file?.mtimeMs ?? 0));
  if (builtAt > Math.max(...sources.map((source) => newestChange(path.join(root, source))))) return;
  const begun = new Date();
  const fresh = `${folder}-${process.pid}`;
  try {
    fs.mkdirSync(fresh, { recursive: true });
  } catch (error) {
    // The studio lies in somebody else's folder, and opens as they have built it.
    if (builtAt > 0) return;
    throw new Error(
      `Its window has to be built once, and nothing can be written to "${path.dirname(folder)}": let whom that folder belongs to open the studio first, or copy it to a folder of your own.`,
      { cause: error },
    );
  }
  try {
    const input = Object.fromEntries(
      [...pages, ...modules].map((file) => [nameOf(file), path.join(root, "ui", file)]),
    );
    const entryFileNames = ({ name }: { name: string }) =>
      named.includes(name) ? "assets/[name].js" : "assets/[name]-[hash].js";
    await buildForUsers({
      ...options,
      outDir: fresh,
      rolldownOptions: {
        input,
        preserveEntrySignatures: modules.length > 0 && "allow-extension",
        output: { entryFileNames },
      },
    });
    for (const page of pages) fs.utimesSync(path.join(fresh, page), begun, begun);
    replacePages(folder, fresh, pages);
  } finally {
    fs.rmSync(fresh, { recursive: true, force: true });
  }
}

/** Vite goes by `NODE_ENV` alone: with the one that tests have, React would be its development build, which is several
 *  times as slow. */
async function buildForUsers(options: BuildEnvironmentOptions): Promise<void> {
  const { build } = await import("vite");
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  try {
    // Read as it is, its settings leave no file among the packages, which may be somebody else's.
    const settings = { configFile: path.join(root, "ui/vite.config.ts"), configLoader: "native" } as const;
    await build({ ...settings, logLevel: "error", build: options });
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = NODE_ENV;
  }
}

/** A studio that runs meanwhile may load its page at any moment, so the page itself changes last, and what the one
 *  before it needs stays for a day. */
function replacePages(folder: string, fresh: string, pages: string[]): void {
  const assets = path.join(folder, "assets");
  fs.mkdirSync(assets, { recursive: true });
  for (const name of fs.readdirSync(path.join(fresh, "assets"))) {
    fs.renameSync(path.join(fresh, "assets", name), path.join(assets, name));
  }
  for (const page of pages) {
    fs.mkdirSync(path.dirname(path.join(folder, page)), { recursive: true });
    fs.renameSync(path.join(fresh, page), path.join(folder, page));
  }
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
