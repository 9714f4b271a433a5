import fs from "node:fs";
import path from "node:path";
import { randomTail } from "../../common/identifiers.ts";
import { messageOf } from "../../common/result.ts";
import type { Studio } from "../studio.ts";
import { entriesOf, isShownPicture } from "./folder-entries.ts";
import { mediaBeside, projectMediaRoot } from "./media-folder.ts";

/** What takes are filmed with, and all that Create and the bins of a scene show. */
const kinds = [
  ...["Locations", "ScreenTests", "Style", "Wardrobe"],
  ...["Captures", "OpeningFrames", "Renders", "Storyboards", "Zurere"],
];

/** A film that is saved under another name goes on with its lookbook, and with the places and people that were painted for
 *  it: without these, all would be paid for again, and look different in the next take. The pictures take up no room a
 *  second time. */
export function takePicturesAlong(
  { folders }: Studio,
  film: string,
  copy: string,
  { from = projectMediaRoot(folders, film), to = projectMediaRoot(folders, copy) } = {},
): void {
  const roots = kinds.map((kind) => [from, to, kind]);
  try {
    for (const [from, to, kind] of [...roots, [film, copy, "production-look-cache"]] as string[][]) {
      const entries = entriesOf(path.join(from!, kind!), { recursive: true }).filter((entry) =>
        entry.isFile(),
      );
      for (const { name, parentPath } of entries) {
        const file = path.join(parentPath, name);
        // What is on its way comes to one film only.
        if (name !== "orders.json") share(file, path.join(to!, path.relative(from!, file)));
      }
    }
  } catch (error) {
    console.warn(`[media] The pictures of ${film} did not all come along:`, messageOf(error));
  }
}

/** The same for a film that is opened from another disk: what is made there lies among the films of this computer, and
 *  is made from what lies there. */
export function takePicturesFromDisk(studio: Studio, film: string): void {
  const from = mediaBeside(studio.folders, film);
  if (from) takePicturesAlong(studio, film, film, { from });
}

function share(file: string, copy: string): void {
  if (fs.existsSync(copy)) return;
  fs.mkdirSync(path.dirname(copy), { recursive: true });
  // A note is written anew where it lies, a picture never.
  if (!isShownPicture(file) || !link(file, copy)) copyWhole(file, copy);
}

/** Not every disk has links, and none leads to another disk. */
function link(file: string, copy: string): boolean {
  try {
    fs.linkSync(file, copy);
    return true;
  } catch {
    return false;
  }
}

/** What is half there would never be copied again. Lists go by the time of a file. */
function copyWhole(file: string, copy: string): void {
  const unfinished = path.join(path.dirname(copy), `.unfinished-${randomTail()}${path.extname(copy)}`);
  try {
    fs.copyFileSync(file, unfinished);
    const { atime, mtime } = fs.statSync(file);
    fs.utimesSync(unfinished, atime, mtime);
    fs.renameSync(unfinished, copy);
  } finally {
    fs.rmSync(unfinished, { force: true });
  }
}
