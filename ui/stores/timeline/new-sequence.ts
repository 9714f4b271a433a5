import type { Sequence, Track, TrackType } from "../../../common/edit/timeline.ts";
import { newId } from "../../../common/identifiers.ts";

export function newSequence(name: string, isMaster = false, sceneId?: number): Sequence {
  const now = new Date().toISOString();
  return {
    id: newId("seq"),
    name,
    sceneId,
    isMaster,
    tracks: [
      newTrack("video", 1),
      newTrack("video", 2),
      newTrack("video", 3),
      newTrack("audio", 1),
      newTrack("audio", 2),
      newTrack("audio", 3),
    ],
    duration: 0,
    frameRate: 24,
    resolution: { width: 1920, height: 1080 },
    createdAt: now,
    modifiedAt: now,
  };
}

export function newTrack(type: TrackType, number: number): Track {
  const track = { type, clips: [], isMuted: false, isLocked: false, isSoloed: false };
  return type === "video"
    ? { id: `v${number}`, name: `V${number}`, ...track, isVisible: true }
    : { id: `a${number}`, name: `A${number}`, ...track, volume: 100 };
}
