import fs from "node:fs";
import path from "node:path";
import type { SceneContinuityRecord } from "../../../common/continuity.ts";
import { isDeleted } from "../deleted-files.ts";
import { readJsonSafe, writeJsonAtomic } from "../json-file.ts";

/** A composed frame serves its scene again and again, and a copy of it is one of the scene's opening frames. A note
 *  beside it names that copy: when the user removes it, the composed frame must not bring it back. */

export function noteKeptCopy(frame: string, copy: string): void {
  writeJsonAtomic(noteFile(frame), { copy: path.basename(copy) });
}

/** For a frame that was painted anew under the old name. */
export function forgetKeptCopy(frame: string): void {
  fs.rmSync(noteFile(frame), { force: true });
}

/** The name of the copy. */
export function keptCopyOf(frame: string): string | undefined {
  return readJsonSafe<{ copy?: string }>(noteFile(frame), {}).copy;
}

/** `anchors` is the folder of the scene's copies. */
export function isRemovedFrame(
  frame: string,
  anchors: string,
  { removedFramePaths = [] }: SceneContinuityRecord,
): boolean {
  const name = keptCopyOf(frame);
  const copy = name && path.join(anchors, path.basename(name));
  return removedFramePaths.some((file) => file === frame || file === copy) || isDeleted(copy);
}

function noteFile(frame: string): string {
  return frame.replace(/\.\w+$/, ".json");
}
