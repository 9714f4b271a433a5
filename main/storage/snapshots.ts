import fs from "node:fs";
import path from "node:path";
import type { SnapshotInfo } from "../../bridge/contracts/project.ts";
import { isPathSegment } from "../../common/path-segments.ts";
import type { Studio } from "../studio.ts";
import { type DocumentChange, plannedChange, writeChange } from "./document-change.ts";
import { writeTextAtomic } from "./json-file.ts";
import { projectFiles } from "./project-files.ts";

/** What the snapshot is taken before. */
export type SnapshotTrigger =
  "script" | "scene-continuity" | "takes" | "production-look" | "cast" | "assistant-director";

/** The documents a snapshot holds, each with the text that stands for a missing one. */
const keptDocuments = [
  ["screenplay", "null"],
  ["sceneContinuity", "{}"],
  ["takes", "[]"],
  ["castActors", "[]"],
  ["castAssignments", "[]"],
  ["castAuditions", "[]"],
] as const;

type ProjectSnapshot = { [Document in (typeof keptDocuments)[number][0]]?: unknown };

const maxSnapshots = 20;
const burstMs = 2000;
const lastInBurst = new Map<string, number>();

interface SnapshotOptions {
  source?: "user" | "assistant-director";
  /** What is about to be written. When none of it changes anything, no snapshot is taken: the newest one must
   *  hold the state before the latest real change, or undo would not go back. */
  changes?: DocumentChange[];
  /** Changes of one gesture follow each other within two seconds; only the first of them takes a snapshot. */
  oncePerBurst?: boolean;
  projectPath?: string | null;
}

/** Keeps the film's documents as they are on disk. Gives the new file's name, or null when none was written; a
 *  failure never stops the change that asked for it. */
export function createSnapshot(
  studio: Studio,
  trigger: SnapshotTrigger,
  { source = "user", changes, oncePerBurst, projectPath = studio.project.path }: SnapshotOptions = {},
): string | null {
  if (!projectPath) return null;
  try {
    const documents = keptDocuments.map(([document, whenMissing]) => {
      const file = path.join(projectPath, projectFiles[document]);
      return { document, whenMissing, file, change: changes?.find((change) => change.file === file) };
    });
    if (changes && !documents.some(({ change }) => change && change.after !== null)) return null;
    const now = studio.clock.now();
    if (oncePerBurst && continuesBurst(`${projectPath} ${trigger}`, now)) return null;

    const folder = snapshotsFolder(projectPath);
    fs.mkdirSync(folder, { recursive: true });
    // The newest by name must be the newest taken, also after the machine's clock was set back.
    const newest = snapshotNames(folder)[0];
    const timestamp = Math.max(now, newest ? partsOf(newest).timestamp + 1 : 0);
    const filename = `snapshot_${timestamp}_${trigger}.json`;
    const text = objectText([
      ["timestamp", String(timestamp)],
      ["trigger", JSON.stringify(trigger)],
      ["source", JSON.stringify(source)],
      ...documents.map(({ document, whenMissing, file, change }): [string, string] => [
        document,
        (change ? change.before : wholeDocument(file)) ?? whenMissing,
      ]),
    ]);
    writeTextAtomic(path.join(folder, filename), text);
    pruneSnapshots(projectPath);
    return filename;
  } catch (error) {
    console.error("[snapshot] createSnapshot failed:", error);
    return null;
  }
}

/** Newest first. */
export function listSnapshots(projectPath: string): SnapshotInfo[] {
  const folder = snapshotsFolder(projectPath);
  return snapshotNames(folder).map((filename) => {
    const { timestamp, trigger } = partsOf(filename);
    const source = sourceOf(path.join(folder, filename));
    return { filename, timestamp, trigger, source, date: new Date(timestamp).toISOString() };
  });
}

/** Writes a snapshot's documents back over the present ones. */
export function restoreSnapshot(projectPath: string, filename: string): boolean {
  try {
    const file = path.join(snapshotsFolder(projectPath), filename);
    if (!isPathSegment(filename) || !fs.existsSync(file)) return false;
    const snapshot: ProjectSnapshot = JSON.parse(fs.readFileSync(file, "utf8"));

    // A snapshot from before the first script holds none; the present script then stays.
    if (snapshot.screenplay === null) delete snapshot.screenplay;
    if (snapshot.castActors !== undefined) {
      snapshot.castAssignments ??= [];
      snapshot.castAuditions ??= [];
    }
    for (const [document] of keptDocuments) {
      const value = snapshot[document];
      if (value !== undefined)
        writeChange(plannedChange(path.join(projectPath, projectFiles[document]), value));
    }
    return true;
  } catch (error) {
    console.error("[snapshot] restoreSnapshot failed:", error);
    return false;
  }
}

export function pruneSnapshots(projectPath: string, keep = maxSnapshots): void {
  const folder = snapshotsFolder(projectPath);
  for (const old of snapshotNames(folder).slice(keep)) fs.rmSync(path.join(folder, old), { force: true });
}

function snapshotsFolder(projectPath: string): string {
  return path.join(projectPath, "snapshots");
}

/** Newest first: the names begin with the time. */
function snapshotNames(folder: string): string[] {
  if (!fs.existsSync(folder)) return [];
  return fs
    .readdirSync(folder)
    .filter((name) => name.startsWith("snapshot_") && name.endsWith(".json"))
    .sort()
    .reverse();
}

function partsOf(filename: string): { timestamp: number; trigger: string } {
  const [, time = "", ...trigger] = filename.slice(0, -".json".length).split("_");
  return { timestamp: Number.parseInt(time, 10) || 0, trigger: trigger.join("-") || "unknown" };
}

/** Snapshots hold a whole film; who took one stands at its beginning. */
function sourceOf(file: string): string {
  try {
    const handle = fs.openSync(file, "r");
    try {
      const start = Buffer.alloc(4096);
      const length = fs.readSync(handle, start);
      return /"source"\s*:\s*"([^"]*)"/.exec(start.toString("utf8", 0, length))?.[1] ?? "user";
    } finally {
      fs.closeSync(handle);
    }
  } catch {
    return "user";
  }
}

function wholeDocument(file: string): string | null {
  try {
    const text = fs.readFileSync(file, "utf8");
    JSON.parse(text);
    return text;
  } catch {
    return null;
  }
}

/** An object from values that are JSON already: a feature film's documents are too large to be parsed and
 *  written out again with every save. */
function objectText(fields: [key: string, json: string][]): string {
  const lines = fields.map(([key, json]) => `  "${key}": ${json.replaceAll("\n", "\n  ")}`);
  return `{\n${lines.join(",\n")}\n}`;
}

function continuesBurst(burst: string, now: number): boolean {
  const sinceLast = now - (lastInBurst.get(burst) ?? Number.NEGATIVE_INFINITY);
  lastInBurst.set(burst, now);
  return sinceLast >= 0 && sinceLast < burstMs;
}
