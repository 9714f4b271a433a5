import type { Clip, Sequence, Track } from "../../../common/edit/timeline.ts";

/** Pixels. The timeline goes in steps of 28: with six folded tracks its strip is full exactly. */
const videoTrackHeight = 32;
const audioTrackHeight = 28;
const expandedVideoTrackHeight = 80;
const expandedAudioTrackHeight = 64;
export const minTrackHeight = 24;
export const maxTrackHeight = 120;
export const headWidth = 148;

export function trackHeight(
  { type }: Pick<Track, "type">,
  isExpanded: boolean,
  dragged: number | undefined,
): number {
  if (dragged !== undefined) return dragged;
  if (type === "video") return isExpanded ? expandedVideoTrackHeight : videoTrackHeight;
  return isExpanded ? expandedAudioTrackHeight : audioTrackHeight;
}

/** Seconds that the timeline reaches: there is always room behind the last clip and behind the playhead. */
export function extentOf(sequence: Sequence | undefined, playhead: number): number {
  return Math.max(60, sequence ? endOfClips(sequence) + 30 : 0, playhead + 10);
}

const ends = new WeakMap<readonly Clip[], number>();

function endOfClips({ tracks }: Sequence): number {
  let latest = 0;
  for (const { clips } of tracks) {
    let end = ends.get(clips);
    if (end === undefined) {
      end = clips.reduce((end, clip) => Math.max(end, clip.timelineOut), 0);
      ends.set(clips, end);
    }
    latest = Math.max(latest, end);
  }
  return latest;
}

/** Seconds from one number of the ruler to the next. */
export function rulerStep(zoom: number): number {
  return zoom > 80 ? 1 : zoom > 40 ? 5 : zoom > 20 ? 10 : 30;
}

/** The clips of a track that lie between two moments. */
export function clipsBetween(clips: readonly Clip[], from: number, to: number): Clip[] {
  return clips.filter(({ timelineIn, timelineOut }) => timelineOut > from && timelineIn < to);
}
