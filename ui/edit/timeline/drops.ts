import { nearestFrame } from "../../../common/edit/frames.ts";
import type { NewClip, Sequence, Track } from "../../../common/edit/timeline.ts";
import type { DraggedClip } from "../../kit/drag.ts";
import { fileOfClip } from "../../stores/timeline/clip-file.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { clipsBeside, snapDropped } from "./snapping.ts";
import { recorded } from "./steps.ts";

/** Lays what was dropped on a track, one behind the other. Pictures that fall on a track for sounds lie on V1. */
export function handleTimelineDrop(dropped: readonly DraggedClip[], trackId: string, time: number): void {
  const {
    getActiveSequence,
    snapEnabled,
    zoom,
    playheadPosition: playhead,
    addClipToTrack,
  } = useTimelineStore.getState();
  const sequence = getActiveSequence();
  if (!sequence) return;
  const beside = clipsBeside(sequence);
  const type = sequence.tracks.find(({ id }) => id === trackId)?.type;
  const isForSounds = type === "audio";
  let start = Math.max(0, time);
  // No film begins with a moment of black by chance.
  if (snapEnabled && isEmpty(sequence, type) && time * zoom < 40) start = 0;
  else if (snapEnabled) start = snapDropped(time, { playhead, beside, reach: 5 / zoom });
  recorded(() => {
    for (const each of dropped) {
      const clip = clipOf(each, start);
      addClipToTrack(isForSounds && clip.sourceType !== "audio" ? "v1" : trackId, clip);
      start = clip.timelineOut;
    }
  });
}

/** Whether no pictures lie in it yet, or no sounds. */
export function isEmpty({ tracks }: Pick<Sequence, "tracks">, kind: Track["type"] | undefined): boolean {
  return tracks.every(({ type, clips }) => type !== kind || clips.length === 0);
}

function clipOf({ type, id, name, duration }: DraggedClip, start: number): NewClip {
  const isPicture = type === "take" || type === "imported_video";
  const length = nearestFrame(duration) || (isPicture ? 5 : 30);
  return {
    ...(isPicture
      ? { sourceType: type, sourceId: id }
      : {
          sourceType: "audio",
          // A piece that is still being made gets its file later.
          sourceId: fileOfClip({ sourceType: "audio", sourceId: id }) ?? id,
          fadeIn: 0.25,
          fadeOut: 0.5,
        }),
    timelineIn: start,
    timelineOut: start + length,
    sourceIn: 0,
    sourceOut: length,
    name,
    isDisabled: false,
  };
}
