import type { Clip, Sequence, Track } from "../../../common/edit/timeline.ts";
import { isSame, takeOver } from "../../../common/records.ts";

/** The sequence to show: the wanted one while it exists, else the Master. */
export function sequenceToShow(sequences: readonly Sequence[], wantedId: string | null): string | null {
  const shown =
    sequences.find((sequence) => sequence.id === wantedId) ??
    sequences.find((sequence) => sequence.isMaster) ??
    sequences[0];
  return shown?.id ?? null;
}

export function allClips(sequence: Sequence): Clip[] {
  return sequence.tracks.flatMap((track) => track.clips);
}

export function findClip(sequence: Sequence, clipId: string | undefined): Clip | undefined {
  if (!clipId) return undefined;
  for (const track of sequence.tracks) {
    // From the end, where the clip lies that is being dragged: it is looked up all the time.
    const clip = track.clips.findLast((each) => each.id === clipId);
    if (clip) return clip;
  }
}

export function hasTrack(sequence: Sequence, trackId: string): boolean {
  return sequence.tracks.some((track) => track.id === trackId);
}

/** Whether a drag has ended where it began. The order in which clips were laid doesn't count: it is neither seen nor heard. */
export function isAsBefore(before: readonly Sequence[], after: readonly Sequence[]): boolean {
  const content = (sequence: Sequence) => ({
    ...{ ...sequence, modifiedAt: "" },
    tracks: sequence.tracks.map((track) => ({
      ...track,
      clips: track.clips.toSorted((a, b) => (a.id < b.id ? -1 : 1)),
    })),
  });
  return (
    before.length === after.length &&
    before.every((each, at) => each === after[at] || isSame(content(each), content(after[at]!)))
  );
}

// What a change leaves alone stays the same record, up to the list itself: a long timeline redraws the one
// clip that moved, and a change that alters nothing is seen to be none.

export function changeSequences(
  sequences: readonly Sequence[],
  change: (sequence: Sequence) => Sequence,
): readonly Sequence[] {
  const changed = sequences.map((sequence) => {
    const next = change(sequence);
    return next === sequence ? sequence : { ...next, modifiedAt: new Date().toISOString() };
  });
  return takeOver(sequences, changed);
}

export function changeTracks(sequence: Sequence, change: (track: Track) => Track): Sequence {
  const tracks = takeOver(sequence.tracks, sequence.tracks.map(change));
  return tracks === sequence.tracks ? sequence : { ...sequence, tracks };
}

export function changeClips(sequence: Sequence, change: (clip: Clip) => Clip): Sequence {
  return changeTracks(sequence, (track) => {
    const clips = takeOver(track.clips, track.clips.map(change));
    return clips === track.clips ? track : { ...track, clips };
  });
}
