import { nearestFrame } from "../../../common/edit/frames.ts";
import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { newId } from "../../../common/identifiers.ts";
import { linkClips, partnerOf, withoutLinks } from "./linking.ts";
import { lockOf } from "./locks.ts";
import { allClips, changeTracks, findClip } from "./sequences.ts";

/** Cuts a clip in two, and its linked partner with it where that plays at the same moment. */
export function bladeClip(sequence: Sequence, clipId: string, time: number): Sequence {
  const clip = findClip(sequence, clipId);
  return clip && playsAcross(clip, time) ? inTwo(sequence, clip, time).sequence : sequence;
}

/** `halves` are the ids of what is left of a clip that plays across this moment. */
export function inTwo(
  sequence: Sequence,
  clip: Clip,
  time: number,
): { sequence: Sequence; halves: [string, string] } {
  const halves = halvesOf(clip, time, "", "a");
  const [left, right] = halves;
  const ids: [string, string] = [left.id, right.id];
  const partner = partnerOf(sequence, clip);
  const cut = replaceClip(sequence, clip, halves);
  if (!partner) return { sequence: cut, halves: ids };
  if (!playsAcross(partner, time)) {
    const besidePartner = partner.timelineIn < time ? left : right;
    return { sequence: linkLike(cut, clip, besidePartner, partner), halves: ids };
  }
  const partnerHalves = halvesOf(partner, time, "b", "c");
  const both = replaceClip(cut, partner, partnerHalves);
  const linked = linkLike(both, clip, left, partnerHalves[0]);
  return { sequence: linkLike(linked, clip, right, partnerHalves[1]), halves: ids };
}

/** Cuts everything that plays at a moment and isn't locked. A partner cut together with its clip is gone by its own turn. */
export function bladeAll(sequence: Sequence, time: number): Sequence {
  return allClips(sequence)
    .filter((clip) => playsAcross(clip, time) && !lockOf(sequence, clip))
    .reduce((cut, clip) => bladeClip(cut, clip.id, time), sequence);
}

export function playsAcross(clip: Clip, time: number): boolean {
  return clip.timelineIn < time && time < clip.timelineOut;
}

/** Nothing is heard or seen of a cut until a half is moved: the source plays on. */
function halvesOf(clip: Clip, time: number, leftSuffix: string, rightSuffix: string): [Clip, Clip] {
  const half = withoutLinks(clip);
  return [
    { ...endingAt(half, time), id: newId("clip") + leftSuffix },
    { ...beginningAt(half, time), id: newId("clip") + rightSuffix },
  ];
}

export function endingAt(clip: Clip, time: number): Clip {
  return { ...clip, timelineOut: time, sourceOut: sourceAt(clip, time), fadeOut: 0 };
}

/** Only a clip's own beginning fades, or comes out of another picture. */
export function beginningAt({ transitionIn, ...clip }: Clip, time: number): Clip {
  return { ...clip, timelineIn: time, sourceIn: sourceAt(clip, time), fadeIn: 0 };
}

function sourceAt({ sourceIn, timelineIn }: Omit<Clip, "transitionIn">, time: number): number {
  return nearestFrame(sourceIn + time - timelineIn);
}

function replaceClip(sequence: Sequence, clip: Clip, halves: [Clip, Clip]): Sequence {
  return changeTracks(sequence, (track) => {
    const at = track.clips.indexOf(clip);
    return at < 0 ? track : { ...track, clips: track.clips.toSpliced(at, 1, ...halves) };
  });
}

/** Links a half to its partner in the direction the whole clip was linked. */
function linkLike(sequence: Sequence, whole: Clip, half: Clip, partner: Clip): Sequence {
  return whole.linkedAudioClipId
    ? linkClips(sequence, half.id, partner.id)
    : linkClips(sequence, partner.id, half.id);
}
