import fs from "node:fs";
import path from "node:path";
import { setAsideDamaged, writeTextAtomic } from "./json-file.ts";
import { presentDocument } from "./present-document.ts";

/** What a save is about to do to one document. It is worked out before anything is written, so that a snapshot is
 *  taken only before a real change, and a save that changes nothing writes nothing. */
export interface DocumentChange {
  file: string;
  /** What will stand there; null when the document stays as it is. */
  after: string | Buffer | null;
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
  const present = presentDocument(file);
  if (!present) return { file, after: documentText(value) };
  if ("isDamaged" in present) return { file, after: documentText(value), isDamaged: true };

  const warnings: string[] = [];
  const verdict = guard ? guard(value, present.value, warnings) : { write: value };
  if (!verdict) return { file, after: null, isRefused: true, warnings };
  const isSame = isStoredAs(verdict.write, present.value);
  return { file, after: isSame ? null : documentText(verdict.write), warnings };
}

/** Puts a text in a document's place as it is. */
export function replaceDocument(file: string, text: Buffer): void {
  const present = presentDocument(file);
  writeChange({ file, after: text, isDamaged: present !== null && "isDamaged" in present });
}

/** Carries the change out; false when a guard refused it. A damaged document is kept beside the new one. */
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

/** Whether writing the value would give what was read from disk. The order of a record's fields does not count:
 *  the window may send them in another one. */
function isStoredAs(value: unknown, stored: unknown): boolean {
  if (value === stored) return true;
  if (typeof value !== "object" || value === null) {
    return stored === null && (value === undefined || (typeof value === "number" && !Number.isFinite(value)));
  }
  if (value instanceof Date) return value.toJSON() === stored;
  if (typeof stored !== "object" || stored === null) return false;
  if (Array.isArray(value)) {
    if (!Array.isArray(stored) || value.length !== stored.length) return false;
    for (let i = 0; i < value.length; i++) if (!isStoredAs(value[i], stored[i])) return false;
    return true;
  }
  const [record, storedRecord] = [value, stored] as Record<string, unknown>[] as [
    Record<string, unknown>,
    Record<string, unknown>,
  ];
  let fields = 0;
  for (const key in record) {
    if (record[key] === undefined) continue;
    if (!(key in storedRecord) || !isStoredAs(record[key], storedRecord[key])) return false;
    fields++;
  }
  return !Array.isArray(stored) && fields === Object.keys(stored).length;
}
