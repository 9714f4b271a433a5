import {
  isComposedFrame,
  type OpeningFrame,
  openingFrameInUse,
  pinnedOpeningFrame,
  type SceneContinuityRecord,
  type Storyboard,
} from "../continuity.ts";
import { setInExisting, skipStoryboard } from "../continuity-changes.ts";

/** What the next take of a scene begins with. */
export interface FirstPicture {
  imagePath: string;
  /** Where somebody chose it, and where it can be dropped again. */
  from: "earlier take" | "opening frame" | "storyboard" | "older film";
}

/** The only answer to what the next take of a scene begins with, for takes and for whoever shows it; nothing where a frame
 *  is composed for each take. `isThere` tells whether a file still is. */
export function firstPicture(
  scene: SceneContinuityRecord = {},
  isThere: (file: string) => boolean = Boolean,
): FirstPicture | undefined {
  const isUsed = !scene.skipOpeningFrame;
  const storyboard = isStoryboardSkipped(scene) ? undefined : storyboardToFilm(scene);
  const pictures: [FirstPicture["from"], string | null | undefined][] = [
    ["earlier take", scene.referenceTake?.framePaths?.find(isThere)],
    ["opening frame", isUsed ? pinnedOpeningFrame(scene)?.imagePath : null],
    ["storyboard", isUsed ? storyboard?.frames[0]?.imagePath : null],
    ["older film", isUsed ? scene.keyFrame?.activePath : null],
  ];
  for (const [from, imagePath] of pictures) if (imagePath && isThere(imagePath)) return { from, imagePath };
  return undefined;
}

/** The opening frame that a scene is shown by, or its last one. */
export function frameToFilm(scene: SceneContinuityRecord = {}): OpeningFrame | undefined {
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

/** After a role was recast: the scene begins no more with what the studio has painted of the former cast. What somebody chose by
 *  hand counts whoever plays. */
export function withoutPaintedStart(
  scene: SceneContinuityRecord | undefined,
): SceneContinuityRecord | undefined {
  const isPainted = isComposedFrame(pinnedOpeningFrame(scene)?.imagePath ?? "");
  const unpinned = isPainted ? setInExisting(scene, { openingFramePinnedId: null }) : scene;
  // One that holds a still of a take was chosen.
  return storyboardToFilm(scene)?.planCached ? skipStoryboard(unpinned, true) : unpinned;
}
