import type { Clip, NewClip, Sequence } from "../../../common/timeline.ts";
import { unlinkFromMissing } from "./linking.ts";
import { placeClip, shifted } from "./placing.ts";
import { changeClips, changeTracks, hasTrack } from "./sequences.ts";

/** Takes clips away and leaves the gaps open. */
export function liftClips(sequence: Sequence, clipIds: readonly string[]): Sequence {
  return takeAway(sequence, clipIds, (others) => others);
}

/** Takes clips away and closes the gaps, on each track by itself: what lies on other tracks stays. */
export function rippleDelete(sequence: Sequence, clipIds: readonly string[]): Sequence {
  return takeAway(sequence, clipIds, (others, removed) => {
    const inOrder = removed.toSorted((a, b) => a.timelineIn - b.timelineIn);
    return others.map((clip) => {
      const freed = timeFreedBefore(clip.timelineIn, inOrder);
      return freed > 0 ? shifted(clip, -freed) : clip;
    });
  });
}

/** Lays a clip on a track and moves everything behind its start, on every track, out of its way. A clip that
 *  plays across that moment is lengthened, so that whatever follows it stays in step. */
export function insertClip(sequence: Sequence, trackId: string, clip: NewClip): Sequence {
  if (!hasTrack(sequence, trackId)) return sequence;
  const start = clip.timelineIn;
  const length = clip.timelineOut - start;
  const opened = changeClips(sequence, (each) => {
    if (each.timelineIn >= start) return shifted(each, length);
    return each.timelineOut > start ? { ...each, timelineOut: each.timelineOut + length } : each;
  });
  return placeClip(opened, trackId, clip);
}

function takeAway(
  sequence: Sequence,
  clipIds: readonly string[],
  settle: (others: Clip[], removed: Clip[]) => Clip[],
): Sequence {
  const gone = new Set(clipIds);
  const left = changeTracks(sequence, (track) => {
    const removed = track.clips.filter((clip) => gone.has(clip.id));
    if (removed.length === 0) return track;
    const others = track.clips.filter((clip) => !gone.has(clip.id));
    return { ...track, clips: settle(others, removed) };
  });
  return left === sequence ? sequence : unlinkFromMissing(left);
}

/** Clips may overlap: time they covered together was freed once, and nothing slides to before it. */
function timeFreedBefore(time: number, removedInOrder: readonly Clip[]): number {
  let freed = 0;
  let reached = 0;
  for (const clip of removedInOrder) {
    const from = Math.max(clip.timelineIn, reached);
    const to = Math.min(clip.timelineOut, time);
    if (to > from) freed += to - from;
    reached = Math.max(reached, to);
  }
  return freed;
}
