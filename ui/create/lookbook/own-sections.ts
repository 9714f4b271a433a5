import { withoutSlashes } from "../../../common/path-segments.ts";
import { remembered } from "../../kit/remembered.ts";
import { entry, type LookbookEntry } from "./layout.ts";

/** The sections that users make lie in the film beside the others, and travel with it. Their folders begin so. */
const ownSection = "custom-";

/** What users called their sections, by the names of the folders. */
const keptNames = remembered<Readonly<Record<string, string>>>("lookbook-own-sections", {}, (kept) =>
  Object.fromEntries(Object.entries(kept ?? {}).filter(([, name]) => typeof name === "string" && name)),
);

/** "Set Dressing" becomes "custom-set-dressing". */
export function ownSectionId(name: string): string {
  const words = name.trim().toLowerCase().replaceAll(/\s+/g, "-");
  return ownSection + withoutSlashes(words.replaceAll("\\", "-"));
}

export function keepSectionName(id: string, name: string): void {
  keptNames.write({ ...keptNames.read(), [id]: name.trim() });
}

/** The film's own sections among the folders of its lookbook, in the order in which they were made here; those that
 *  came with the film from another computer follow, called after their folders. */
export function ownSectionsAmong(folders: readonly string[]): LookbookEntry[] {
  const names = keptNames.read();
  const own = folders.filter((id) => id.startsWith(ownSection)).sort();
  return [...new Set([...Object.keys(names), ...own])]
    .filter((id) => own.includes(id))
    .map((id) => entry(id, names[id] ?? wordsOf(id), "folder"));
}

function wordsOf(id: string): string {
  const words = id.slice(ownSection.length).split("-");
  return words.map((word) => word.slice(0, 1).toUpperCase() + word.slice(1)).join(" ");
}
