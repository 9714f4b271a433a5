import type { Studio } from "../studio.ts";
import { createBackup } from "./backups.ts";
import type { DocumentChange } from "./document-change.ts";
import { isWrittenElsewhere } from "./known-content.ts";
import { createSnapshot, type SnapshotTrigger } from "./snapshots.ts";

/** Comes before every change of a film's documents. What this studio wrote is kept for Undo; what another computer has
 *  written meanwhile is kept as a backup, and the next save says so. */
export function keepEarlierState(
  studio: Studio,
  projectPath: string,
  changes: DocumentChange[],
  trigger: SnapshotTrigger | undefined,
  { oncePerBurst = false } = {},
): void {
  if (changes.some(({ file, after }) => after !== null && isWrittenElsewhere(file))) {
    const backup = createBackup(studio, projectPath, { force: true });
    console.warn(`[save] Another computer has changed this film. Its version is kept as ${backup}.`);
    studio.project.hasOtherVersion = true;
  }
  if (trigger) createSnapshot(studio, trigger, { projectPath, changes, oncePerBurst });
}
