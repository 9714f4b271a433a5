import fs from "node:fs";
import path from "node:path";
import type { ListedPicture, LookbookFolderEntry } from "../../bridge/contracts/create.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { isPathSegment, pathSegment } from "../../common/path-segments.ts";
import { handlers, inOpenFilm } from "../handlers.ts";
import { entriesOf, isShownPicture, liesWithin } from "../storage/folder-entries.ts";
import { copyPicture } from "../storage/pictures/copy-picture.ts";
import { lookbookRoots } from "../storage/pictures/picture-files.ts";
import { isPinned } from "../storage/pictures/scene-bin.ts";
import type { Studio } from "../studio.ts";

/** The pictures that a film keeps by place, person and mood: a folder for each section, and in it one for each item.
 *  An item that lies in both roots is one, with the pictures of both. */
export function lookbookHandlers(studio: Studio) {
  return handlers({
    "render:list-folders": ({ section }) => ({ folders: itemsOf(studio, section) }),
    "render:list-folder-images": ({ section, folderName }) => ({
      images: picturesOf(studio, section, pathSegment(folderName)),
    }),

    "render:save-image": ({ srcPath, section }, request) =>
      inOpenFilm(studio, request, (film) => keep(studio, film, srcPath, [section])),
    "render:save-to-folder": ({ srcPath, section, folderName }, request) =>
      inOpenFilm(studio, request, (film) => keep(studio, film, srcPath, [section, folderName])),

    "render:create-folder": ({ section, name }, request) =>
      inOpenFilm(studio, request, (film) => {
        const item = placeFor(studio, film, [section, name]);
        fs.mkdirSync(item, { recursive: true });
        return { success: true, path: item };
      }),

    "render:delete-from-folder": ({ filePath, unlessPinned }, request) =>
      inOpenFilm(studio, request, (film) => {
        const { media, older } = lookbookRoots(studio, film);
        if (!liesWithin(media, filePath) && !liesWithin(older, filePath)) {
          return { success: false, error: "Only pictures of this film's lookbook can be deleted here." };
        }
        if (unlessPinned && isPinned(studio, film, filePath)) {
          return { success: false, error: "A scene shows this picture.", isPinned: true };
        }
        fs.rmSync(filePath, { force: true });
        return { success: true };
      }),
  });
}

function itemsOf(studio: Studio, section: string): LookbookFolderEntry[] {
  const film = studio.project.path;
  if (!film || (section && !isPathSegment(section))) return [];
  const { media, older } = lookbookRoots(studio, film);
  const items = new Map<string, LookbookFolderEntry>();
  for (const root of [media, older]) {
    const folder = path.join(root, section);
    for (const entry of entriesOf(folder, { hiddenFolders: true })) {
      const { name } = entry;
      const place = path.join(folder, name);
      if (entry.isDirectory() && !items.has(name) && isItem(place)) items.set(name, { name, path: place });
    }
  }
  return [...items.values()];
}

/** Two kinds of folders are no items: those that only remember which pictures were pinned to a place, and the one that
 *  was made to make its section. */
function isItem(folder: string): boolean {
  const content = entriesOf(folder, { hiddenFolders: true }).map(({ name }) => name);
  if (content.length === 0) return path.basename(folder) !== "_init";
  return content.some((name) => name !== "_pins.json");
}

function picturesOf(studio: Studio, section: string, item: string): ListedPicture[] {
  const film = studio.project.path;
  if (!film || !isPathSegment(section)) return [];
  const { media, older } = lookbookRoots(studio, film);
  return [media, older].flatMap((root) => {
    const folder = path.join(root, section, item);
    return entriesOf(folder)
      .filter((entry) => entry.isFile() && isShownPicture(entry.name))
      .map(({ name }) => ({ name, path: path.join(folder, name) }));
  });
}

async function keep(studio: Studio, film: string, srcPath: string, names: string[]) {
  if (!fs.existsSync(srcPath))
    return { success: false, error: "Source file not found", kind: "missing file" } as const;
  const folder = placeFor(studio, film, names);
  fs.mkdirSync(folder, { recursive: true });
  const name = savedName(uniqueTime(studio.clock.now()), path.basename(srcPath));
  const savedPath = await copyPicture(srcPath, path.join(folder, name));
  console.log(`[render] saved → ${savedPath}`);
  return { success: true as const, savedPath };
}

/** Each copy of a copy has a longer name, and no disk takes more than 255 bytes: then only the end of it is kept. */
function savedName(time: number, sourceName: string): string {
  const name = [...sourceName];
  while (Buffer.byteLength(`saved-${time}-${name.join("")}`) > 255) name.shift();
  return `saved-${time}-${name.join("")}`;
}

/** A section or an item of one, by the names that users gave them. */
function placeFor(studio: Studio, film: string, names: string[]): string {
  return path.join(lookbookRoots(studio, film).media, ...names.map(pathSegment));
}
