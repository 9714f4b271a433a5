import fs from "node:fs";
import path from "node:path";
import { isDeepStrictEqual } from "node:util";
import { setAsideDamaged, writeTextAtomic } from "./json-file.ts";

/** What a save is about to do to one document. It is worked out before anything is written, so that a snapshot
 *  can keep what stood there, and a save that changes nothing writes nothing. */
export interface DocumentChange {
  file: string;
  /** The document as it stands; null when it is missing or damaged. */
  before: string | null;
  /** What will stand there; null when the document stays as it is. */
  after: string | null;
  isDamaged?: boolean;
  /** A guard kept the document. */
  isRefused?: boolean;
  /** What a guard has to say, logged when the change is carried out. */
  warnings?: string[];
}

/** Stands between a save and a document that is already there: gives the value to write, or nothing to keep the
 *  document. */
export type Guard = (incoming: unknown, onDisk: unknown, warnings: string[]) => { write: unknown } | null;

export function plannedChange(file: string, value: unknown, guard?: Guard): DocumentChange {
  const text = documentText(value);
  const present = readPresent(file, text);
  if (present.isSame) return { file, before: text, after: null };
  if (!("value" in present)) return { file, before: null, after: text, isDamaged: present.isDamaged };

  const before = present.text;
  const warnings: string[] = [];
  const verdict = guard ? guard(value, present.value, warnings) : { write: value };
  if (!verdict) return { file, before, after: null, isRefused: true, warnings };
  const after = verdict.write === value ? text : documentText(verdict.write);
  return { file, before, after: saysTheSame(after, before, present.value) ? null : after, warnings };
}

/** Carries the change out; false when a guard refused it. */
export function writeChange({ file, after, isDamaged, isRefused, warnings = [] }: DocumentChange): boolean {
  for (const warning of warnings) console.warn(warning);
  if (after !== null) {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    if (isDamaged) setAsideDamaged(file);
    writeTextAtomic(file, after);
  }
  return !isRefused;
}

function documentText(value: unknown): string {
  return JSON.stringify(value, null, 2);
}

type Present =
  { isSame: true } | { isSame: false; isDamaged: boolean } | { isSame: false; text: string; value: unknown };

/** Most documents of a save are the same as on disk: bytes are compared first, and only a document that differs
 *  is parsed. */
function readPresent(file: string, expected: string): Present {
  let bytes: Buffer;
  try {
    bytes = fs.readFileSync(file);
  } catch (error) {
    return { isSame: false, isDamaged: (error as NodeJS.ErrnoException).code !== "ENOENT" };
  }
  if (bytes.equals(Buffer.from(expected))) return { isSame: true };
  const text = bytes.toString();
  try {
    return { isSame: false, text, value: JSON.parse(text) };
  } catch {
    return { isSame: false, isDamaged: true };
  }
}

/** The window may send a record's fields in another order; that changes neither the meaning nor the length. */
function saysTheSame(text: string, before: string, onDisk: unknown): boolean {
  return text === before || (text.length === before.length && isDeepStrictEqual(JSON.parse(text), onDisk));
}
