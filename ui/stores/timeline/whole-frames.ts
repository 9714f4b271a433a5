import { framesPerSecond, nearestFrame } from "../../../common/edit/frames.ts";
import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { changeClips } from "./sequences.ts";

/** Clips begin and end on whole frames, in the film and in their files: between two of them the monitor and the exported
 *  film would each choose another picture. */
export function onWholeFrames(sequence: Sequence): Sequence {
  return changeClips(sequence, (clip) => {
    const timelineIn = nearestFrame(clip.timelineIn);
    const timelineOut = hasFrames(clip) ? nearestFrame(clip.timelineOut) : timelineIn + 1 / framesPerSecond;
    // Not the place in the file but how far it lies from that in the film: so a picture stays with its sound, wherever
    // either of them begins.
    const sourceIn = nearestFrame(timelineIn - nearestFrame(clip.timelineIn - clip.sourceIn));
    const sourceOut = nearestFrame(timelineOut - nearestFrame(clip.timelineOut - clip.sourceOut));
    const isWhole =
      timelineIn === clip.timelineIn &&
      timelineOut === clip.timelineOut &&
      sourceIn === clip.sourceIn &&
      sourceOut === clip.sourceOut;
    return isWhole ? clip : { ...clip, timelineIn, timelineOut, sourceIn, sourceOut };
  });
}

/** Whether anything of it would be seen. */
export function hasFrames({ timelineIn, timelineOut }: Clip): boolean {
  return nearestFrame(timelineOut) > nearestFrame(timelineIn);
}
