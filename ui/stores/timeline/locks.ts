import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { partnerOf } from "./linking.ts";

/** The track whose lock holds a clip: its own, or that of the picture or sound at the other end of its link. */
export function lockOf(sequence: Sequence, clip: Clip): string | undefined {
  const locked = sequence.tracks.filter((track) => track.isLocked);
  if (locked.length === 0) return;
  const held = [clip.trackId, partnerOf(sequence, clip)?.trackId];
  return locked.find(({ id }) => held.includes(id))?.id;
}

/** The lock that forbids a change of clips: what it holds would be changed, or something new lie on its track. */
export function lockAgainst(before: readonly Sequence[], after: readonly Sequence[]): string | undefined {
  for (const [index, sequence] of before.entries()) {
    if (sequence === after[index] || !sequence.tracks.some((track) => track.isLocked)) continue;
    for (const track of sequence.tracks) {
      const clips = after[index]!.tracks.find(({ id }) => id === track.id)?.clips;
      if (clips === track.clips) continue;
      if (track.isLocked) return track.id;
      const kept = new Set(clips);
      for (const clip of track.clips) {
        const lock = !kept.has(clip) && lockOf(sequence, clip);
        if (lock) return lock;
      }
    }
  }
}

/** The lock that keeps these tracks from being emptied and filled anew. */
export function lockOnTracks(sequence: Sequence, trackIds: readonly string[]): string | undefined {
  const tracks = sequence.tracks.filter(({ id }) => trackIds.includes(id));
  const locks = tracks.flatMap(({ clips }) => clips.flatMap((clip) => lockOf(sequence, clip) ?? []));
  return tracks.find((track) => track.isLocked)?.id ?? locks[0];
}
