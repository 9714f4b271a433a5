import path from "node:path";
import { currentDocument, isDamaged } from "./current-document.ts";
import { makeFolder } from "./folder-entries.ts";
import { setAsideDamaged, writeTextAtomic } from "./json-file.ts";

/** What a save is about to do to one document. It is worked out before anything is written, so that a snapshot is
 *  taken only before a real change, and a save that changes nothing writes nothing. */
export interface DocumentChange {
  file: string;
  /** What will stand there; null when the document stays as it is. */
  after: string | Buffer | null;
  /** The same as a record. */
  value?: unknown;
  /** The document that stands there cannot be read. */
  isDamaged?: boolean;
  /** A guard kept the document. */
  isRefused?: boolean;
  /** What a guard has to say, logged when the change is carried out. */
  warnings?: string[];
}

/** Stands between a save and a document that is already there: gives the value to write, or null to keep the
 *  document. */
export type Guard = (incoming: unknown, onDisk: unknown, warnings: string[]) => { write: unknown } | null;

export function plannedChange(file: string, value: unknown, guard?: Guard): DocumentChange {
  const present = currentDocument(file);
  if (!present) return { file, after: documentText(value), value };
  if ("isDamaged" in present) return { file, after: documentText(value), value, isDamaged: true };

  const warnings: string[] = [];
  const verdict = guard ? guard(value, present.value, warnings) : { write: value };
  if (!verdict) return { file, after: null, isRefused: true, warnings };
  const isSame = isStoredAs(verdict.write, present.value);
  return { file, after: isSame ? null : documentText(verdict.write), value: verdict.write, warnings };
}

/** Puts a text in a document's place as it is. */
export function replaceDocument(file: string, text: Buffer): void {
  writeChange({ file, after: text, isDamaged: isDamaged(file) });
}

/** Carries the change out; false when a guard refused it. A damaged document is kept beside the new one. */
export function writeChange({ file, after, isDamaged, isRefused, warnings = [] }: DocumentChange): boolean {
  for (const warning of warnings) console.warn(warning);
  if (after !== null) {
    makeFolder(path.dirname(file));
    if (isDamaged) setAsideDamaged(file);
    writeTextAtomic(file, after);
  }
  return !isRefused;
}

function documentText(value: unknown): string {
  return JSON.stringify(value, null, 2);
}

/** Whether writing the value would give what was read from disk. */
function isStoredAs(value: unknown, stored: unknown): boolean {
  if (value === stored) return true;
  if (value instanceof Date) return value.toJSON() === stored;
  if (Array.isArray(value)) {
    return (
      Array.isArray(stored) &&
      value.length === stored.length &&
      value.every((item, index) => isStoredAs(item, stored[index]))
    );
  }
  if (isRecord(value)) return isRecord(stored) && isStoredRecord(value, stored);
  // JSON has no word for some values, such as the length of a video that is still recorded, and writes null.
  return stored === null && JSON.stringify([value]) === "[null]";
}

/** The order of the fields does not count: the window may send them in another one. A feature film has a hundred
 *  thousand fields, so only those are looked into that are not plainly the same, and `Object.keys`, slow on records
 *  that were just read, counts none of them. */
function isStoredRecord(record: Record<string, unknown>, stored: Record<string, unknown>): boolean {
  let unmatched = 0;
  for (const _field in stored) unmatched++;
  for (const field in record) {
    const value = record[field];
    if (value === undefined) continue;
    if (value !== stored[field] && !isStoredAs(value, stored[field])) return false;
    unmatched--;
  }
  return unmatched === 0;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
