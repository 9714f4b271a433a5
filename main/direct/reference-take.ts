import type { SceneContinuityRecord } from "../../common/continuity.ts";
import { isOnDisk } from "../media/media-files.ts";

/** The pictures of an earlier take that the next one is to look like, spread over its clips; null when none was chosen.
 *  Empty for a clip without one. */
export function referenceTakeFrames(
  scene: SceneContinuityRecord | undefined,
  clips: number,
): string[] | null {
  const paths = scene?.referenceTake?.framePaths ?? [];
  if (paths.length === 0) return null;
  const frames = paths.filter(isOnDisk);
  return Array.from(
    { length: clips },
    (_, i) => frames[Math.round((i / Math.max(clips - 1, 1)) * (frames.length - 1))] ?? "",
  );
}
