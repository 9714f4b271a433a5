import type { FileFilter, FolderEntry } from "../../common/chrome.ts";

/** What a file dialog shows of a folder, and what a choice in it means. */

export type SortBy = "name" | "size" | "modified";
export interface Sorting {
  by: SortBy;
  descending: boolean;
}

const names = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

/** Packages come first: a film's media lie beside it in a folder of the same name. Then come the folders to walk through,
 *  then files. */
export function sorted(
  entries: readonly FolderEntry[],
  { by, descending }: Sorting,
  isFolder: (entry: FolderEntry) => boolean,
): FolderEntry[] {
  const direction = descending ? -1 : 1;
  const place = (entry: FolderEntry) => (entry.kind === "file" ? 2 : Number(isFolder(entry)));
  return entries.toSorted((a, b) => {
    const byKind = place(a) - place(b);
    if (byKind !== 0) return byKind;
    const bySize = by === "name" ? 0 : a[by] - b[by];
    return (bySize || names.compare(a.name, b.name)) * direction;
  });
}

export function hasExtension(name: string, filter: FileFilter | undefined): boolean {
  const extensions = filter?.extensions ?? ["*"];
  return extensions.some((extension) => extension === "*" || endsWith(name, extension));
}

/** A folder that is one thing to its user, as a film is: its name has one of the extensions asked for. */
export function isPackage(
  entry: Pick<FolderEntry, "name" | "kind">,
  filters: readonly FileFilter[],
): boolean {
  return (
    entry.kind === "folder" &&
    filters.some(({ extensions }) => extensions.some((extension) => endsWith(entry.name, extension)))
  );
}

/** The name a file is saved under: it gets the extension that was asked for, so that the question about an existing
 *  file is about the right one. */
export function savedName(typed: string, filter: FileFilter | undefined, proposedName: string): string {
  const name = typed.trim();
  const extensions = (filter?.extensions ?? [/\.(\w+)$/.exec(proposedName)?.[1] ?? "*"]).filter(Boolean);
  if (!name || extensions.includes("*") || extensions.some((extension) => endsWith(name, extension)))
    return name;
  return `${name.replace(/\.+$/, "")}.${extensions[0]}`;
}

/** The part of a proposed name that the user most likely writes anew. */
export function lengthWithoutExtension(name: string): number {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? dot : name.length;
}

function endsWith(name: string, extension: string): boolean {
  const ending = `.${extension.toLowerCase()}`;
  return name.length > ending.length && name.toLowerCase().endsWith(ending);
}

export interface Selection {
  names: ReadonlySet<string>;
  /** Where the keyboard stands, and where a range began; -1 before the first choice. */
  at: number;
  from: number;
}

export const nothingSelected: Selection = { names: new Set(), at: -1, from: -1 };

/** The selection after choosing the row `at`: it alone, beside the others, or all from the last single choice. */
export function select(
  selection: Selection,
  rows: readonly FolderEntry[],
  at: number,
  how: "alone" | "beside" | "range" = "alone",
): Selection {
  const { name } = rows[at]!;
  if (how === "range") {
    const from = Math.max(selection.from, 0);
    const range = rows.slice(Math.min(from, at), Math.max(from, at) + 1);
    return { names: new Set(range.map((row) => row.name)), at, from };
  }
  if (how === "beside") return { names: selection.names.symmetricDifference(new Set([name])), at, from: at };
  return { names: new Set([name]), at, from: at };
}
