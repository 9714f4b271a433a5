import fs from "node:fs";
import path from "node:path";
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import { flushFile, flushFolder, isPlainFile } from "../../desktop/replace-file.ts";
import type { Studio } from "../studio.ts";
import { backupsToKeep } from "./backup-retention.ts";
import { entriesOf, freeName, makeFolder } from "./folder-entries.ts";
import { localTime } from "./local-time.ts";
import { backedUpFolders, manifestFile, projectFiles } from "./project-files.ts";

const minimumInterval = 10 * 60_000;
const longPause = 7 * 24 * 60 * 60_000;
const listedHeadings = 12;

/** Copies the film's documents into a dated folder, unless the last backup is younger than ten minutes, and thins
 *  out the old ones. Gives the new backup's name. */
export function createBackup(
  studio: Studio,
  projectPath: string,
  { force = false, sparing }: { force?: boolean; sparing?: string } = {},
): string | null {
  const folder = backupsFolder(projectPath);
  makeFolder(folder);
  // As a name would tell it: in autumn an hour comes twice, and the names of the second time tell the first.
  const now = parseBackupTimestamp(backupName(studio.clock.now()))!;
  // A backup dated in the future, from when the machine's clock was wrong, must not hold up the next one.
  const isRecent = ({ time }: { time: number }) => time <= now && now - time < minimumInterval;
  if (!force && backupsIn(folder).some(isRecent)) return null;

  const last = Math.max(...backupsIn(folder).map(({ time }) => time));

  let time = now;
  while (fs.existsSync(path.join(folder, backupName(time)))) time += 1000;
  const name = backupName(time);

  // A backup appears whole: what a crash leaves behind has no backup's name and goes with the next one.
  const unfinished = freeUnfinished(folder);
  const contents = backupContents(projectPath);
  try {
    for (const below of contents.folders) fs.mkdirSync(path.join(unfinished, below), { recursive: true });
    for (const file of contents.documents) {
      fs.copyFileSync(path.join(projectPath, file), path.join(unfinished, file));
      flushFile(path.join(unfinished, file));
    }
    fs.renameSync(unfinished, path.join(folder, name));
    flushFolder(folder);
  } catch (error) {
    // On a full disk the save that follows needs the space.
    fs.rmSync(unfinished, { recursive: true, force: true });
    throw error;
  }
  shareMedia(projectPath, path.join(folder, name), contents.media);
  // After a long pause the machine's clock may be wrong, and every backup would look old.
  if (now - last < longPause) thinOut(folder, now, sparing);
  return name;
}

/** Somebody may be about to go back to one of these, and the save before that must not thin it out. */
let listed: string[] = [];

/** Newest first. */
export async function listBackups(projectPath: string): Promise<BackupInfo[]> {
  const backups: BackupInfo[] = [];
  const present = backupsIn(backupsFolder(projectPath));
  listed = present.map(({ name }) => path.join(backupsFolder(projectPath), name));
  for (const { name, time } of present) {
    const folder = path.join(backupsFolder(projectPath), name);
    backups.push({
      name,
      path: folder,
      timestamp: new Date(time).toISOString(),
      size: folderSize(folder),
      ...scriptFigures(await readIfWhole(path.join(folder, projectFiles.screenplay))),
      takes: takesIn(await readIfWhole(path.join(folder, projectFiles.takes))),
    });
  }
  return backups.sort((a, b) => b.timestamp.localeCompare(a.timestamp));
}

/** Newest first. */
export function listBackupNames(projectPath: string): string[] {
  const backups = backupsIn(backupsFolder(projectPath));
  return backups.sort((a, b) => b.time - a.time).map(({ name }) => name);
}

/** The folder of a backup, or null when the film has none of that name. */
export function backupFolder(projectPath: string, name: string): string | null {
  return listBackupNames(projectPath).includes(name) ? path.join(backupsFolder(projectPath), name) : null;
}

/** What a backup holds of a film, as paths below the film's folder. */
export interface BackupContents {
  folders: string[];
  /** JSON: small, and replaced whole with every save. */
  documents: string[];
  /** Everything else: large, and never changed once it is there. */
  media: string[];
}

/** Works for a film's folder and for a backup of it: both are laid out alike. */
export function backupContents(root: string): BackupContents {
  const contents: BackupContents = { folders: [""], documents: [], media: [] };
  for (const file of [manifestFile, projectFiles.settings]) {
    if (isPlainFile(path.join(root, file))) contents.documents.push(file);
  }
  // A link leads out of the film, perhaps to another disk with much on it.
  const isFolder = (name: string) =>
    fs.lstatSync(path.join(root, name), { throwIfNoEntry: false })?.isDirectory();
  for (const folder of backedUpFolders.filter(isFolder)) {
    contents.folders.push(folder);
    for (const entry of fs.readdirSync(path.join(root, folder), { recursive: true, withFileTypes: true })) {
      // Hidden files are copies in the making. What is paid for and on its way comes whatever is brought back, and once.
      if (entry.name.startsWith(".") || entry.name === "orders.json") continue;
      const below = path.relative(root, path.join(entry.parentPath, entry.name));
      if (entry.isDirectory()) contents.folders.push(below);
      else if (!entry.isFile() || entry.name.endsWith(".tmp")) continue;
      else if (entry.name.endsWith(".json")) contents.documents.push(below);
      else contents.media.push(below);
    }
  }
  return contents;
}

/** Lets the backup share the film's media. A disk that can't do that would be full after a few copies: there the
 *  backup goes without them. They lie in the film, and no restore removes them. */
function shareMedia(projectPath: string, backup: string, media: string[]): void {
  for (const file of media) {
    try {
      fs.linkSync(path.join(projectPath, file), path.join(backup, file));
    } catch {
      return;
    }
  }
}

/** The local time that a backup's name tells, or null for any other name. */
function parseBackupTimestamp(name: string): number | null {
  const [, ...parts] = /^backup_(\d{4})-(\d\d)-(\d\d)_(\d\d)-(\d\d)-(\d\d)$/.exec(name) ?? [];
  if (!parts.length) return null;
  const [year = 0, month = 0, day, hours, minutes, seconds] = parts.map(Number);
  return new Date(year, month - 1, day, hours, minutes, seconds).getTime();
}

function backupName(time: number): string {
  return `backup_${localTime(time).join("_")}`;
}

function backupsFolder(projectPath: string): string {
  return path.join(projectPath, "backups");
}

function backupsIn(folder: string): { name: string; time: number }[] {
  if (!fs.existsSync(folder)) return [];
  return fs.readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    const time = entry.isDirectory() ? parseBackupTimestamp(entry.name) : null;
    return time === null ? [] : [{ name: entry.name, time }];
  });
}

function thinOut(folder: string, now: number, sparing?: string): void {
  const backups = backupsIn(folder);
  const kept = backupsToKeep(
    backups.map(({ time }) => time),
    now,
  );
  for (const { name, time } of backups) {
    if (kept.has(time) || name === sparing || listed.includes(path.join(folder, name))) continue;
    try {
      // Whoever restored half of a backup would lose what is in the other half.
      const unfinished = freeUnfinished(folder);
      fs.renameSync(path.join(folder, name), unfinished);
      fs.rmSync(unfinished, { recursive: true, force: true });
    } catch {
      // It is tried again with the next backup.
    }
  }
}

/** A place for what is no backup yet, or none any more. What an earlier run left there goes, unless the user has locked
 *  something in it. */
function freeUnfinished(folder: string): string {
  for (const name of fs.readdirSync(folder).filter((name) => /^unfinished(_\d+)?$/.test(name))) {
    try {
      fs.rmSync(path.join(folder, name), { recursive: true, force: true });
    } catch {}
  }
  return path.join(folder, freeName(folder, "unfinished"));
}

function folderSize(folder: string): number {
  const sizeOf = (entry: fs.Dirent) =>
    fs.statSync(path.join(entry.parentPath, entry.name), { throwIfNoEntry: false })?.size ?? 0;
  return entriesOf(folder, { recursive: true })
    .filter((entry) => entry.isFile())
    .reduce((total, entry) => total + sizeOf(entry), 0);
}

async function readIfWhole(file: string): Promise<unknown> {
  try {
    return isPlainFile(file) ? JSON.parse(await fs.promises.readFile(file, "utf8")) : null;
  } catch {
    return null;
  }
}

function scriptFigures(screenplay: unknown): Pick<BackupInfo, "scenes" | "words" | "headings"> {
  const blocks = scriptBlocks(screenplay);
  const headings = blocks.filter(({ type }) => type === "scene_heading").map(({ text }) => text.trim());
  return {
    scenes: headings.length,
    words: blocks.reduce((total, { text }) => total + text.split(/\s+/).filter(Boolean).length, 0),
    headings: headings.slice(0, listedHeadings),
  };
}

function takesIn(takes: unknown): number {
  const list = Array.isArray(takes) ? takes : (takes as { takes?: unknown } | null)?.takes;
  return Array.isArray(list) ? list.length : 0;
}
