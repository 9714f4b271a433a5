import fs from "node:fs";
import path from "node:path";
import type { ListedPicture } from "../../bridge/contracts/create.ts";
import { isPathSegment } from "../../common/path-segments.ts";
import { handlers } from "../handlers.ts";
import { entriesOf, isShownPicture } from "../storage/folder-entries.ts";
import { projectMediaRoot } from "../storage/media-folder.ts";
import { lookbookRoots } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";

/** The pictures of the open film that can be chosen again. */
export function pictureListHandlers(studio: Studio) {
  return handlers({
    "render:list-images": ({ section }) => ({ images: savedInSection(studio, section).slice(-20) }),
    "renders:list-bin": () => ({ images: newestIn(studio, "Renders") }),
    "renders:list-captures": () => ({ images: newestIn(studio, "Captures") }),
  });
}

function savedInSection(studio: Studio, section: string): ListedPicture[] {
  const film = studio.project.path;
  if (!film || !isPathSegment(section)) return [];
  const { media, older } = lookbookRoots(studio, film);
  return [media, older].flatMap((root) => picturesBelow(path.join(root, section)));
}

function newestIn({ folders, project }: Studio, bin: "Renders" | "Captures"): ListedPicture[] {
  if (!project.path) return [];
  return picturesBelow(path.join(projectMediaRoot(folders, project.path), bin))
    .map((picture) => ({ picture, time: fs.statSync(picture.path, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
    .sort((one, other) => other.time - one.time)
    .slice(0, 80)
    .map(({ picture }) => picture);
}

function picturesBelow(folder: string): ListedPicture[] {
  return entriesOf(folder, { hiddenFolders: true }).flatMap((entry) => {
    const place = path.join(folder, entry.name);
    if (entry.isDirectory()) return picturesBelow(place);
    return isShownPicture(entry.name) ? [{ name: entry.name, path: place }] : [];
  });
}
