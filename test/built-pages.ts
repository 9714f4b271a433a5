import fs from "node:fs";
import path from "node:path";
import { buildPages } from "../scripts/build-window.ts";

const program = path.resolve(import.meta.dirname, "..");

export const builtPages = path.join(program, "dist/pages");

/** Builds the pages that show parts of the window alone, when their sources are newer than what was built last. */
export function buildTestPages(): Promise<void> {
  const pages = fs.globSync("**/*.html", { cwd: path.join(program, "ui") });
  return buildPages(
    builtPages,
    pages.filter((page) => page !== "index.html"),
    { minify: false },
  );
}
