import type { Clip, NewClip } from "../../../common/edit/timeline.ts";

/** Seconds of a picture that only flashes up. */
export const flash = 0.2;

/** Two takes of a scene are rarely of one length to the frame. The last picture of the shorter one stays a moment, and no frame
 *  of the other flashes up behind it, nor is one of the next scene lost. */
export function endingWithOthers(
  clip: NewClip,
  before: readonly Pick<Clip, "timelineIn" | "timelineOut">[],
): NewClip {
  const { timelineIn, timelineOut: end, sourceIn, sourceOut } = clip;
  const few = Math.min(flash, (end - timelineIn) / 4);
  const edges = before.flatMap((each) => [each.timelineIn, each.timelineOut]);
  const timelineOut = edges.find((edge) => Math.abs(edge - end) < few) ?? end;
  return { ...clip, timelineOut, sourceOut: Math.min(sourceOut, sourceIn + timelineOut - timelineIn) };
}
