import fs from "node:fs";
import path from "node:path";

/** False only when the disk says that nothing is there. One that doesn't answer throws. */
export function isThere(place: string): boolean {
  return fs.statSync(place, { throwIfNoEntry: false }) !== undefined;
}

/** Makes a folder, with all above it but never a film's own: that may have got another name a moment ago. */
export function makeFolder(folder: string): void {
  const [film] = /^.*?\.qvtr(?=[/\\]|$)/.exec(folder) ?? [];
  if (!film) return void fs.mkdirSync(folder, { recursive: true });
  let place = film;
  for (const name of path.relative(film, folder).split(path.sep).filter(Boolean)) {
    place = path.join(place, name);
    if (!isThere(place)) fs.mkdirSync(place);
  }
}

/** Also a link that leads nowhere at the moment. */
export function isEntry(place: string): boolean {
  return fs.lstatSync(place, { throwIfNoEntry: false }) !== undefined;
}

/** Whether a file lies in the folder, and not behind a link that leads out of it. */
export function liesWithin(folder: string, file: string): boolean {
  const place = path.join(realFolder(path.dirname(path.resolve(file))), path.basename(file));
  return place.startsWith(realFolder(folder) + path.sep);
}

function realFolder(folder: string): string {
  if (fs.existsSync(folder)) return fs.realpathSync(folder);
  return path.join(realFolder(path.dirname(folder)), path.basename(folder));
}

/** The entries of a folder; none when it is missing or cannot be read. Hidden files are in the making. Hidden folders
 *  are listed only where users name them: a prop may be called ".38 Special". */
export function entriesOf(folder: string, { recursive = false, hiddenFolders = false } = {}): fs.Dirent[] {
  try {
    const entries = fs.readdirSync(folder, { withFileTypes: true, recursive });
    return entries.filter((entry) => !entry.name.startsWith(".") || (hiddenFolders && entry.isDirectory()));
  } catch {
    return [];
  }
}

/** The pictures that the window can show, by name. */
export function imagesIn(folder: string): string[] {
  return entriesOf(folder)
    .filter((entry) => entry.isFile() && isShownPicture(entry.name))
    .map(({ name }) => path.join(folder, name))
    .sort();
}

/** Whether the window can show the picture. */
export function isShownPicture(name: string): boolean {
  return /\.(jpe?g|png|webp)$/i.test(name);
}

/** The wanted name, with a number behind it where it is taken. */
export function freeName(folder: string, wanted: string): string {
  const { name, ext } = path.parse(wanted);
  let free = wanted;
  for (let n = 1; fs.existsSync(path.join(folder, free)); n++) free = `${name}_${n}${ext.toLowerCase()}`;
  return free;
}
