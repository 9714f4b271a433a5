import type { TakeRecord } from "../../common/takes.ts";
import { bridge } from "../bridge.ts";

/** The film's list of takes, made to agree with the videos that are there: new ones come at its end, and a take goes
 *  only when its file is really gone. Gives the stored list itself when nothing differs. */
export async function reconcileTakesWithDisk(
  projectName: string,
  stored: TakeRecord[],
): Promise<TakeRecord[]> {
  try {
    const scan = await bridge()?.scanTakesFromDisk(projectName);
    const found = new Map((scan?.success ? scan.takes : []).map((take) => [take.metadata.filePath, take]));
    if (found.size === 0) return stored;

    // Imports, face swaps and what was shot before a Save As lie elsewhere than the scan looks.
    const isThere = await Promise.all(
      stored.map(({ metadata }) => found.has(metadata.filePath) || isFile(metadata.filePath)),
    );
    for (const { metadata } of stored) found.delete(metadata.filePath);
    if (found.size === 0 && isThere.every(Boolean)) return stored;
    return [...stored.filter((_, position) => isThere[position]), ...found.values()];
  } catch (error) {
    console.warn("[takes] Could not compare the list of takes with the disk:", error);
    return stored;
  }
}

/** A take that names no file has none that could be gone. */
async function isFile(path: string | undefined): Promise<boolean> {
  return !path || (await bridge()!.debugCheckPath(path)).exists;
}
