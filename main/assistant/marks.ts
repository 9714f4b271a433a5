import fs from "node:fs";
import path from "node:path";
import { readJsonSafe, writeJsonAtomic } from "../storage/json-file.ts";

/** Which lines of the film's script came from the last rewrite that was kept. */
export function saveMarks(film: string, markedTexts: string[]): void {
  fs.mkdirSync(path.dirname(marksFile(film)), { recursive: true });
  writeJsonAtomic(marksFile(film), { markedTexts });
}

export function loadMarks(film: string | null): string[] {
  const stored = film && readJsonSafe<{ markedTexts?: unknown } | null>(marksFile(film), null);
  return stored && Array.isArray(stored.markedTexts) ? stored.markedTexts : [];
}

const marksFile = (film: string) => path.join(film, "script", "kestrane-marks.json");
