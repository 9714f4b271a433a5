import type { Sequence, TrackType } from "../../../common/timeline.ts";
import { unlinkFromMissing } from "./linking.ts";
import { newTrack } from "./new-sequence.ts";
import { hasTrack } from "./sequences.ts";

/** Video tracks stay together above the audio tracks. */
export function addTrack(sequence: Sequence, type: TrackType): Sequence {
  let number = sequence.tracks.filter((track) => track.type === type).length + 1;
  while (hasTrack(sequence, newTrack(type, number).id)) number++;
  const firstAudio = sequence.tracks.findIndex((track) => track.type === "audio");
  const at = type === "audio" || firstAudio < 0 ? sequence.tracks.length : firstAudio;
  return { ...sequence, tracks: sequence.tracks.toSpliced(at, 0, newTrack(type, number)) };
}

/** The clips go with their track; what was linked to them stays on its own. */
export function removeTrack(sequence: Sequence, trackId: string): Sequence {
  if (!hasTrack(sequence, trackId)) return sequence;
  const tracks = sequence.tracks.filter((track) => track.id !== trackId);
  return unlinkFromMissing({ ...sequence, tracks });
}
