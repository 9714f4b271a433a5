/*
 * Builds the edit of a film from a list of takes, as plain data that a test can save or show.
 * Video clips are laid out first, `place` may then change them, and the sounds are derived from
 * the result, so a sound follows its picture wherever it was moved. Both lists end up in one
 * master sequence.
 */
import type { Clip, Sequence } from "../common/edit/timeline.ts";
import type { TakeRecord } from "../common/takes.ts";

/** A cut of the first takes, each with its sound, with some gaps. `place` may lay them elsewhere. */
export function cutOf(
  takes: readonly TakeRecord[],
  count: number,
  place: (clip: Clip, index: number) => Partial<Clip> = () => ({}),
) {
  const time = "2026-03-14T15:09:26.535Z";
  const clips = takes.slice(0, count).map((take, index): Clip => {
    const length = 2 + (index % 5);
    // The offsets are the running sums of the lengths 2, 3, 4, 5 and 6, so five clips fill 20
    // seconds. Index 7 has length 4 and starts at 20 + 5 = 25.
    const start = Math.floor(index / 5) * 20 + [0, 2, 5, 9, 14][index % 5]!;
    const clip: Clip = {
      ...{ id: `clip_${index}`, sourceType: "take", sourceId: take.id, trackId: "v1" },
      ...{ timelineIn: start, timelineOut: start + length, sourceIn: 0, sourceOut: length },
      ...{ volume: 100, fadeIn: 0, fadeOut: 0, name: `Take ${index}`, isDisabled: false },
      linkedAudioClipId: `clip_${index}_audio`,
    };
    return { ...clip, ...place(clip, index) };
  });
  // Picture and sound name each other by id, so `place` must leave `linkedAudioClipId` set.
  const sounds = clips.map(({ linkedAudioClipId, ...clip }): Clip => {
    return { ...clip, id: linkedAudioClipId!, trackId: "a1", linkedVideoClipId: clip.id };
  });
  const track = (id: string, type: "video" | "audio", clips: Clip[]) => {
    return { id, name: id.toUpperCase(), type, clips, isMuted: false, isLocked: false, isSoloed: false };
  };
  const master: Sequence = {
    ...{ id: "seq_master", name: "Master", isMaster: true, duration: 0, frameRate: 24 },
    resolution: { width: 1920, height: 1080 },
    tracks: [track("v1", "video", clips), track("v2", "video", []), track("a1", "audio", sounds)],
    ...{ createdAt: time, modifiedAt: time },
  };
  return {
    ...{ sequences: [master], activeSequenceId: master.id, hasAutoAssembled: true, markers: [] },
    ...{ videos: [], audios: [], musicTakes: [], sfxTakes: [] },
  };
}
