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

/** The pictures of an earlier take that the next one is to look like; null when none was chosen. */
export function referenceTakeFrames(scene: SceneContinuityRecord = {}): string[] | null {
  const paths = scene.referenceTake?.framePaths ?? [];
  return paths.length > 0 ? paths.filter(isOnDisk) : null;
}
