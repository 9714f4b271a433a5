import type { Clip, NewClip, Sequence } from "../../../common/edit/timeline.ts";
import { newId } from "../../../common/identifiers.ts";
import { withSounds } from "./linking.ts";
import { completeClip, layClip, placeClip, shifted, soundTrackOf } from "./placing.ts";
import { allClips, hasTrack } from "./sequences.ts";

/** A picture is copied with its sound. */
export function copyClips(sequence: Sequence, clipIds: readonly string[]): Clip[] {
  const wanted = withSounds(sequence, clipIds);
  return allClips(sequence).filter((clip) => wanted.has(clip.id));
}

/** Lays copies on the tracks they came from, the earliest at `time`, the others as far behind it as before.
 *  A picture and its sound become a new pair. */
export function pasteClips(
  sequence: Sequence,
  clipboard: readonly Clip[],
  time: number,
): { sequence: Sequence; clipIds: string[] } {
  const offset = time - Math.min(...clipboard.map((clip) => clip.timelineIn));
  const copied = new Map(
    clipboard.filter((clip) => hasTrack(sequence, clip.trackId)).map((clip) => [clip.id, clip]),
  );
  const clipIds: string[] = [];
  let pasted = sequence;
  for (const clip of copied.values()) {
    const id = newId("clip");
    const sound = copied.get(clip.linkedAudioClipId ?? "");
    const soundTrack = sound && freeTrackFor(sequence, sound, clip);
    if (soundTrack) {
      const soundId = `${newId("clip")}_audio`;
      const video = completeClip(contentOf(clip, offset), clip.trackId, id);
      const audio = completeClip(contentOf(sound, offset), soundTrack, soundId);
      pasted = layClip(pasted, { ...video, linkedAudioClipId: soundId });
      pasted = layClip(pasted, { ...audio, linkedVideoClipId: id });
      clipIds.push(id, soundId);
    } else if (copied.get(clip.linkedVideoClipId ?? "")?.linkedAudioClipId !== clip.id) {
      pasted = placeClip(pasted, clip.trackId, contentOf(clip, offset), id);
      clipIds.push(id);
    }
  }
  return { sequence: pasted, clipIds };
}

function freeTrackFor(sequence: Sequence, sound: Clip, picture: Clip): string | undefined {
  const isLocked = sequence.tracks.some((track) => track.id === sound.trackId && track.isLocked);
  return isLocked ? soundTrackOf(sequence, picture.trackId) : sound.trackId;
}

/** A copy starts without the original's links and colour. */
function contentOf(clip: Clip, offset: number): NewClip {
  const { id, linkedAudioClipId, linkedVideoClipId, colorLabel, ...content } = shifted(clip, offset);
  return content;
}
