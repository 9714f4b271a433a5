import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { buildWindow } from "../scripts/build-window.ts";
import { buildOpenWindow, buildTestPages } from "./built-pages.ts";

/** Runs once before all tests. Tests never see the machine's own keys or services. Answers what runs after the last one. */
export default async function setUp(): Promise<() => void> {
  for (const name of Object.keys(process.env)) {
    if (/_API_KEY$|_API_TOKEN$|^BACKEND_|^GOOGLE_|^IMAP_|^SITE_URL$/.test(name)) delete process.env[name];
  }
  // The many studios that tests start load faster when their code was compiled before.
  process.env.NODE_COMPILE_CACHE ??= path.resolve(import.meta.dirname, "../node_modules/.cache/node");
  // Browsers that a test kills leave folders behind, and so does their sound.
  const temporary = fs.mkdtempSync(path.join(os.tmpdir(), "tests-"));
  process.env.TMPDIR = temporary;
  // What many tests need is there before the first of them asks.
  await buildWindow();
  await buildTestPages();
  await buildOpenWindow();
  return () => fs.rmSync(temporary, { recursive: true, force: true, maxRetries: 5 });
}
