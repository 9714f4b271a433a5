import type { Clip, NewClip, Sequence } from "../../../common/edit/timeline.ts";
import { newId } from "../../../common/identifiers.ts";
import { patched } from "../../../common/records.ts";
import { partnerOf } from "./linking.ts";
import { changeClips, changeTracks, findClip, hasTrack } from "./sequences.ts";

/** Lays a clip on a track, and the sound of a take or an imported video below it. */
export function placeClip(sequence: Sequence, trackId: string, clip: NewClip, id = newId("clip")): Sequence {
  const video = completeClip(clip, trackId, id);
  const soundTrack = soundTrackOf(sequence, trackId);
  const hasSound = clip.sourceType === "take" || clip.sourceType === "imported_video";
  if (!hasSound || !soundTrack) return layClip(sequence, video);
  const audioId = `${newId("clip")}_audio`;
  const { flipped, transitionIn, ...heard } = video;
  const audio = { ...heard, id: audioId, trackId: soundTrack, linkedVideoClipId: id };
  return layClip(layClip(sequence, { ...video, linkedAudioClipId: audioId }), audio);
}

/** Where the sound of a video track's clips lies: on the audio track of its number, or else on the last. Nothing new lies
 *  on a locked one. */
export function soundTrackOf({ tracks }: Sequence, videoTrackId: string): string | undefined {
  if (!tracks.some(({ id, type }) => id === videoTrackId && type === "video")) return;
  const free = tracks.filter(({ type, isLocked }) => type === "audio" && !isLocked).map(({ id }) => id);
  return free.find((id) => id.slice(1) === videoTrackId.slice(1)) ?? free.at(-1);
}

export function completeClip(clip: NewClip, trackId: string, id: string): Clip {
  return {
    ...clip,
    id,
    trackId,
    volume: clip.volume ?? 100,
    fadeIn: clip.fadeIn ?? 0,
    fadeOut: clip.fadeOut ?? 0,
  };
}

/** Puts a clip last on the track it names, taking it away from wherever it lay. */
export function layClip(sequence: Sequence, clip: Clip): Sequence {
  if (!hasTrack(sequence, clip.trackId)) return sequence;
  // While it is dragged it lies there already: each step of a drag comes here, with thousands of clips around it.
  const own = sequence.tracks.find((track) => track.clips.at(-1)?.id === clip.id);
  if (own?.id === clip.trackId) {
    return changeTracks(sequence, (track) =>
      track === own ? { ...track, clips: track.clips.with(-1, clip) } : track,
    );
  }
  return changeTracks(sequence, (track) => {
    const lay = track.id === clip.trackId;
    if (!lay && !track.clips.some((each) => each.id === clip.id)) return track;
    const others = track.clips.filter((each) => each.id !== clip.id);
    return { ...track, clips: lay ? [...others, clip] : others };
  });
}

/** Moves a clip to a new start and perhaps another track. A video takes its sound along, which stays on its
 *  own track; a sound moves alone. */
export function moveClip(sequence: Sequence, clipId: string, start: number, trackId?: string): Sequence {
  const clip = findClip(sequence, clipId);
  if (!clip) return sequence;
  const target = trackId ?? clip.trackId;
  const shift = start - clip.timelineIn;
  if ((shift === 0 && target === clip.trackId) || !hasTrack(sequence, target)) return sequence;

  const moved = layClip(sequence, { ...shifted(clip, shift), timelineIn: start, trackId: target });
  const sound = findClip(sequence, clip.linkedAudioClipId);
  return sound && shift !== 0 ? layClip(moved, shifted(sound, shift)) : moved;
}

/** Moves each of the clips once, from where it stood: a sound whose video moves too goes with the video. When the first
 *  has reached the beginning all of them stop, or those behind it would cut it away. */
export function nudgeClips(sequence: Sequence, clips: readonly Clip[], frames: number): Sequence {
  const taken = new Set(clips.map((clip) => clip.linkedAudioClipId));
  const moved = clips.filter((clip) => !taken.has(clip.id));
  const first = moved.reduce((first, clip) => Math.min(first, clip.timelineIn), Number.POSITIVE_INFINITY);
  const seconds = Math.max(frames / sequence.frameRate, -Math.max(0, first));
  return moved.reduce((nudged, clip) => moveClip(nudged, clip.id, clip.timelineIn + seconds), sequence);
}

/** A picture and its sound are switched off and on together. */
export function updateClip(sequence: Sequence, clipId: string, patch: Partial<Omit<Clip, "id">>): Sequence {
  const clip = findClip(sequence, clipId);
  if (!clip) return sequence;
  const partner = partnerOf(sequence, clip);
  if (partner && patch.isDisabled !== undefined && patch.isDisabled !== partner.isDisabled) {
    const both = changeClips(sequence, (each) =>
      each === partner ? { ...each, isDisabled: patch.isDisabled! } : each,
    );
    return updateClip(both, clipId, patch);
  }
  const updated = patched<Clip>(clip, patch);
  const isLonger = updated.timelineIn < clip.timelineIn || updated.timelineOut > clip.timelineOut;
  return isLonger || updated.trackId !== clip.trackId
    ? layClip(sequence, updated)
    : changeClips(sequence, (each) => (each === clip ? updated : each));
}

export function shifted(clip: Clip, seconds: number): Clip {
  return { ...clip, timelineIn: clip.timelineIn + seconds, timelineOut: clip.timelineOut + seconds };
}
