import fs from "node:fs";
import path from "node:path";
import { buildPages } from "../scripts/build-window.ts";

const program = path.resolve(import.meta.dirname, "..");

export const builtPages = path.join(program, "dist/pages");

export const openWindow = path.join(program, "dist/open-window");

/** The window with modules that tests reach while it runs. */
export function buildOpenWindow(): Promise<void> {
  const modules = [
    "cast/board/cast-mode-memory.ts",
    "create/open-world-builder.ts",
    "create/worlds/world-draft.ts",
    "stores/app-bridge.ts",
    "stores/media-bin.ts",
    "stores/project.ts",
    "write/kestrane/review.ts",
  ];
  return buildPages(openWindow, ["index.html"], { modules });
}

/** Builds the pages that show parts of the window alone, when their sources are newer than what was built last. */
export function buildTestPages(): Promise<void> {
  const pages = fs.globSync("**/*.html", { cwd: path.join(program, "ui") });
  return buildPages(
    builtPages,
    pages.filter((page) => page !== "index.html"),
    { minify: false },
  );
}
