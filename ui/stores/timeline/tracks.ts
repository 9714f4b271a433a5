import type { Sequence, TrackType } from "../../../common/edit/timeline.ts";
import { newTrack } from "./new-sequence.ts";
import { liftClips } from "./rippling.ts";
import { hasTrack } from "./sequences.ts";

/** Video tracks stay together above the audio tracks. */
export function addTrack(sequence: Sequence, type: TrackType): Sequence {
  let number = sequence.tracks.filter((track) => track.type === type).length + 1;
  while (hasTrack(sequence, newTrack(type, number).id)) number++;
  const firstAudio = sequence.tracks.findIndex((track) => track.type === "audio");
  const at = type === "audio" || firstAudio < 0 ? sequence.tracks.length : firstAudio;
  return { ...sequence, tracks: sequence.tracks.toSpliced(at, 0, newTrack(type, number)) };
}

/** The clips go with their track, and the sounds of its pictures with them. */
export function removeTrack(sequence: Sequence, trackId: string): Sequence {
  const removed = sequence.tracks.find((track) => track.id === trackId);
  if (!removed) return sequence;
  const left = liftClips(
    sequence,
    removed.clips.map((clip) => clip.id),
  );
  return { ...left, tracks: left.tracks.filter((track) => track.id !== trackId) };
}
