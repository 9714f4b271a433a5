import fs from "node:fs";
import path from "node:path";
import { listBackupNames } from "./backups.ts";
import { replaceDocument } from "./document-change.ts";
import { setAsideDamaged, writeJsonAtomic } from "./json-file.ts";
import { isDamaged } from "./present-document.ts";
import { manifestFile, projectFiles, type StoredProject } from "./project-files.ts";
import { documentFromSnapshots } from "./snapshots.ts";

/** Puts the newest snapshot that has it in the place of each damaged document, and gives the parts that were mended.
 *  One that no snapshot has stays as it is, unless it may be `dropped`. */
export function mendDocuments(projectPath: string, { dropped = false } = {}): (keyof StoredProject)[] {
  mendManifest(projectPath);
  const parts = Object.keys(projectFiles) as (keyof StoredProject)[];
  return parts.filter((part) => {
    const file = path.join(projectPath, projectFiles[part]);
    if (!isDamaged(file)) return false;
    const earlier = documentFromSnapshots(projectPath, part);
    if (earlier === undefined && !dropped) return false;
    setAsideDamaged(file);
    if (earlier !== undefined) writeJsonAtomic(file, earlier);
    console.warn(`[recovery] ${projectFiles[part]} was damaged and is set aside.`);
    return true;
  });
}

/** It tells which media are the film's. */
function mendManifest(projectPath: string): void {
  const file = path.join(projectPath, manifestFile);
  if (!isDamaged(file)) return;
  const copies = listBackupNames(projectPath).map((name) =>
    path.join(projectPath, "backups", name, manifestFile),
  );
  const whole = copies.find((copy) => fs.existsSync(copy) && !isDamaged(copy));
  if (whole) replaceDocument(file, fs.readFileSync(whole));
}
