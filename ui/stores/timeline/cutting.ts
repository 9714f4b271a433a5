import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { newId } from "../../../common/identifiers.ts";
import { linkClips, partnerOf, withoutLinks } from "./linking.ts";
import { allClips, changeTracks, findClip } from "./sequences.ts";

/** Cuts a clip in two, and its linked partner with it where that plays at the same moment. */
export function bladeClip(sequence: Sequence, clipId: string, time: number): Sequence {
  const clip = findClip(sequence, clipId);
  if (!clip || !playsAcross(clip, time)) return sequence;
  const halves = halvesOf(clip, time, "", "a");
  const partner = partnerOf(sequence, clip);
  if (!partner) return replaceClip(sequence, clip, halves);

  const [left, right] = halves;
  if (!playsAcross(partner, time)) {
    const besidePartner = partner.timelineIn < time ? left : right;
    return linkLike(replaceClip(sequence, clip, halves), clip, besidePartner, partner);
  }
  const partnerHalves = halvesOf(partner, time, "b", "c");
  const cut = replaceClip(replaceClip(sequence, clip, halves), partner, partnerHalves);
  return linkLike(linkLike(cut, clip, left, partnerHalves[0]), clip, right, partnerHalves[1]);
}

/** Cuts everything that plays at a moment. A partner cut together with its clip is gone by its own turn. */
export function bladeAll(sequence: Sequence, time: number): Sequence {
  return allClips(sequence)
    .filter((clip) => playsAcross(clip, time))
    .reduce((cut, clip) => bladeClip(cut, clip.id, time), sequence);
}

export function playsAcross(clip: Clip, time: number): boolean {
  return clip.timelineIn < time && time < clip.timelineOut;
}

/** Nothing is heard or seen of a cut until a half is moved: the source plays on, and only the outer ends fade. */
function halvesOf(clip: Clip, time: number, leftSuffix: string, rightSuffix: string): [Clip, Clip] {
  const sourceCut = clip.sourceIn + time - clip.timelineIn;
  const half = withoutLinks(clip);
  return [
    { ...half, id: newId("clip") + leftSuffix, timelineOut: time, sourceOut: sourceCut, fadeOut: 0 },
    { ...half, id: newId("clip") + rightSuffix, timelineIn: time, sourceIn: sourceCut, fadeIn: 0 },
  ];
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
