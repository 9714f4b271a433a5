import fs from "node:fs";
import path from "node:path";
import type { ProjectRecord } from "../../common/project.ts";
import { isPlainFile } from "../../desktop/replace-file.ts";
import { listBackupNames } from "./backups.ts";
import { currentDocument, isDamaged } from "./current-document.ts";
import { replaceDocument } from "./document-change.ts";
import { setAsideDamaged, writeJsonAtomic } from "./json-file.ts";
import { manifestFile, projectFiles } from "./project-files.ts";
import { documentFromSnapshots } from "./snapshots.ts";

/** Puts the newest snapshot that has it in the place of each damaged document, or else the newest backup, and gives the
 *  parts that were mended. One that neither has stays as it is, unless it may be `dropped`. */
export function mendDocuments(projectPath: string, { dropped = false } = {}): (keyof ProjectRecord)[] {
  mendManifest(projectPath);
  updateLists(projectPath);
  const parts = Object.keys(projectFiles) as (keyof ProjectRecord)[];
  return parts.filter((part) => {
    const file = path.join(projectPath, projectFiles[part]);
    if (!isDamaged(file)) return false;
    const earlier = documentFromSnapshots(projectPath, part);
    const copy = earlier === undefined && newestCopy(projectPath, projectFiles[part]);
    if (earlier === undefined && !copy && !dropped) return false;
    setAsideDamaged(file);
    if (earlier !== undefined) writeJsonAtomic(file, earlier);
    else if (copy) replaceDocument(file, fs.readFileSync(copy));
    console.warn(`[recovery] ${projectFiles[part]} was damaged and is set aside.`);
    return true;
  });
}

/** Older films may have a record around their takes, and a casting of another kind, which is kept beside the new one. */
function updateLists(projectPath: string): void {
  for (const part of ["takes", "castAssignments", "castAuditions"] as const) {
    const file = path.join(projectPath, projectFiles[part]);
    const present = currentDocument(file);
    const value = Object((present && "value" in present && present.value) || []) as { takes?: unknown };
    if (Array.isArray(value)) continue;
    if (part !== "takes") setAsideDamaged(file);
    else if (Array.isArray(value.takes)) writeJsonAtomic(file, value.takes);
  }
}

function mendManifest(projectPath: string): void {
  if (isDamaged(path.join(projectPath, manifestFile))) bringBackManifest(projectPath);
}

/** The manifest tells that a folder is a film, and which media are its own. False when no backup has one. */
export function bringBackManifest(projectPath: string): boolean {
  const whole = newestCopy(projectPath, manifestFile);
  if (whole) replaceDocument(path.join(projectPath, manifestFile), fs.readFileSync(whole));
  return whole !== undefined;
}

function newestCopy(projectPath: string, document: string): string | undefined {
  const copies = listBackupNames(projectPath).map((name) =>
    path.join(projectPath, "backups", name, document),
  );
  return copies.find((copy) => isPlainFile(copy) && !isDamaged(copy));
}
