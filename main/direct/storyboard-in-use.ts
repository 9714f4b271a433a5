import {
  type AnchorFrame,
  openingFrameInUse,
  type SceneContinuityRecord,
  type Storyboard,
} from "../../common/continuity.ts";
import { isOnDisk } from "../media/media-files.ts";

/** The opening frame that a scene is shown by, or its last one. */
export function frameToFilm(scene: SceneContinuityRecord = {}): AnchorFrame | undefined {
  return openingFrameInUse(scene) ?? scene.anchorFrames?.at(-1);
}

export function storyboardToFilm(scene: SceneContinuityRecord = {}): Storyboard | undefined {
  const frame = frameToFilm(scene);
  return frame?.storyboards?.[frame.activeStoryboardIndex ?? 0];
}

/** The user wants the video model to find its own pictures. */
export function isStoryboardSkipped(scene: SceneContinuityRecord = {}): boolean {
  return [
    storyboardToFilm(scene)?.skipForPipeline,
    scene.storyboard?.skipForPipeline,
    scene.skipStoryboard,
  ].some(Boolean);
}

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
