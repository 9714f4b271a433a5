import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { allClips, changeClips, findClip } from "./sequences.ts";

/** The clip at the other end of a link: a video's sound, or a sound's video. */
export function partnerOf(sequence: Sequence, clip: Clip): Clip | undefined {
  return findClip(sequence, clip.linkedAudioClipId ?? clip.linkedVideoClipId);
}

/** The clips and the sounds that go along with the pictures among them. A sound goes alone. */
export function withSounds(sequence: Sequence, clipIds: readonly string[]): Set<string> {
  const all = new Set(clipIds);
  for (const clip of allClips(sequence)) {
    if (clip.linkedAudioClipId && all.has(clip.id)) all.add(clip.linkedAudioClipId);
  }
  return all;
}

/** Links a picture and its sound to each other and to nothing else. */
export function linkClips(sequence: Sequence, videoId: string, audioId: string): Sequence {
  if (videoId === audioId || !findClip(sequence, videoId) || !findClip(sequence, audioId)) return sequence;
  return changeClips(unlinkClip(unlinkClip(sequence, videoId), audioId), (clip) => {
    if (clip.id === videoId) return { ...clip, linkedAudioClipId: audioId };
    if (clip.id === audioId) return { ...clip, linkedVideoClipId: videoId };
    return clip;
  });
}

/** Frees a clip and every clip linked to it. */
export function unlinkClip(sequence: Sequence, clipId: string): Sequence {
  const unlinked = findClip(sequence, clipId);
  if (!unlinked) return sequence;
  return changeClips(sequence, (clip) =>
    clip === unlinked || linksTo(clip, clipId) || linksTo(unlinked, clip.id) ? withoutLinks(clip) : clip,
  );
}

/** Frees the clips whose partner is gone: a sound left alone can be copied and pasted like any other clip. */
export function unlinkFromMissing(sequence: Sequence): Sequence {
  const present = new Set(allClips(sequence).map((clip) => clip.id));
  return changeClips(sequence, (clip) => {
    const partner = clip.linkedAudioClipId ?? clip.linkedVideoClipId;
    return partner && !present.has(partner) ? withoutLinks(clip) : clip;
  });
}

export function withoutLinks(clip: Clip): Clip {
  if (!clip.linkedAudioClipId && !clip.linkedVideoClipId) return clip;
  const { linkedAudioClipId, linkedVideoClipId, ...unlinked } = clip;
  return unlinked;
}

function linksTo(clip: Clip, clipId: string): boolean {
  return clip.linkedAudioClipId === clipId || clip.linkedVideoClipId === clipId;
}
