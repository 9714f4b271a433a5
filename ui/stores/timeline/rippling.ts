import type { Clip, NewClip, Sequence } from "../../../common/edit/timeline.ts";
import { bladeClip, playsAcross } from "./cutting.ts";
import { unlinkFromMissing, withSounds } from "./linking.ts";
import { lockOf } from "./locks.ts";
import { placeClip, shifted } from "./placing.ts";
import { allClips, changeClips, changeTracks, findClip, hasTrack } from "./sequences.ts";

/** Takes clips away, pictures with their sounds, and leaves the gaps open. */
export function liftClips(sequence: Sequence, clipIds: readonly string[]): Sequence {
  const gone = withSounds(sequence, clipIds);
  const left = changeTracks(sequence, (track) => {
    const clips = track.clips.filter((clip) => !gone.has(clip.id));
    return clips.length === track.clips.length ? track : { ...track, clips };
  });
  return left === sequence ? sequence : unlinkFromMissing(left);
}

/** Takes clips away and closes the gaps, on each track by itself. Only the sounds of pictures go with their pictures
 *  and stay with them: whatever is removed, nobody speaks out of step. */
export function rippleDelete(sequence: Sequence, clipIds: readonly string[]): Sequence {
  const gone = withSounds(sequence, clipIds);
  const freed = new Map<string, number>();
  for (const { clips } of sequence.tracks) {
    const removed = clips.filter((clip) => gone.has(clip.id)).sort((a, b) => a.timelineIn - b.timelineIn);
    if (removed.length === 0) continue;
    for (const clip of clips) freed.set(clip.id, timeFreedBefore(clip.timelineIn, removed));
  }
  return changeClips(liftClips(sequence, clipIds), (clip) => {
    const before = freed.get(clip.linkedVideoClipId ?? clip.id);
    return before ? shifted(clip, -before) : clip;
  });
}

/** Lays a clip on a track and moves everything behind its start, on every track, out of its way. What plays across that
 *  moment on the same track is cut there, and goes on after the new clip. Elsewhere it is lengthened, so that whatever
 *  follows it stays in step. Only locked music stays where it is. */
export function insertClip(sequence: Sequence, trackId: string, clip: NewClip): Sequence {
  if (!hasTrack(sequence, trackId)) return sequence;
  const start = clip.timelineIn;
  const length = clip.timelineOut - start;
  const opened = changeClips(cutForInsert(sequence, trackId, start), (each) => {
    if (each.sourceType === "audio" && lockOf(sequence, each)) return each;
    if (each.timelineIn >= start) return shifted(each, length);
    return each.timelineOut > start ? { ...each, timelineOut: each.timelineOut + length } : each;
  });
  return placeClip(opened, trackId, clip);
}

function cutForInsert(sequence: Sequence, trackId: string, time: number): Sequence {
  const across = allClips(sequence).filter((clip) => playsAcross(clip, time));
  const interrupted = across.filter((clip) => clip.trackId === trackId && clip.sourceType !== "audio");
  const cut = interrupted.reduce((cut, clip) => bladeClip(cut, clip.id, time), sequence);
  // A sound that begins before its picture or after it, or outlasts it, must stay in step with it too.
  return across.reduce((cut, { id }) => {
    const clip = findClip(cut, id);
    const picture = findClip(cut, clip?.linkedVideoClipId);
    const sound = findClip(cut, clip?.linkedAudioClipId);
    const isParted = (picture && !playsAcross(picture, time)) || (sound && sound.timelineIn >= time);
    return isParted ? bladeClip(cut, id, time) : cut;
  }, cut);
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
