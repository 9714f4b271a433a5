import { plainPath } from "./local-path.ts";
import type { TakeRecord } from "./takes.ts";

/** How many places in the records of films and actors show the file, which is given by its plain path. */
export function countShown(records: unknown, file: string): number {
  if (typeof records === "string") return Number(plainPath(records) === file);
  if (!records || typeof records !== "object") return 0;
  let count = 0;
  for (const [field, value] of Object.entries(records)) {
    if (!value || remarks.has(field)) continue;
    count += countShown(field === "metadata" ? shownByTake(value) : value, file);
  }
  return count;
}

/** What is remembered about a file does not show it. */
const remarks = new Set([
  "openingFrameDescription",
  "bodyShotDescribedPath",
  "clearedLocationImagePath",
  "removedFramePaths",
  "arrivedPictures",
  "takePath",
]);

/** A take keeps its own look: the pictures it was once made from may go. */
function shownByTake({ filePath, thumbnailPath }: Partial<TakeRecord["metadata"]>) {
  return [filePath, thumbnailPath];
}
