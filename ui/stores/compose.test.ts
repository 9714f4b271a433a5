/*
 * Runs the real Compose and Timeline stores together. A clip is put on a track under the id of a
 * take that has no file yet, and the test checks that the path reaches both the take and the clip.
 */
import { expect, test } from "vitest";
import type { MusicTakeRecord } from "../../common/compose/takes.ts";
import type { NewClip } from "../../common/edit/timeline.ts";
import { useComposeStore } from "./compose.ts";
import { useTimelineStore } from "./timeline.ts";

test("music is kept newest first and filled in when it is there", () => {
  const compose = () => useComposeStore.getState();
  const take = (id: string) => ({ id, audioPath: null, createdAt: new Date() }) as MusicTakeRecord;
  compose().addMusicTake(take("first"));
  compose().addMusicTake(take("second"));
  // Kept to show by identity that updating one take leaves the other record untouched.
  const second = compose().musicTakes[0];
  const timeline = useTimelineStore.getState();
  timeline.addClipToTrack("a2", { sourceType: "audio", sourceId: "first" } as NewClip);
  compose().updateMusicTake("first", { audioPath: "/score.mp3" });
  expect(compose().musicTakes).toMatchObject([{ id: "second" }, { id: "first", audioPath: "/score.mp3" }]);
  expect(compose().musicTakes[0]).toBe(second);
  expect(timeline.getActiveSequence()?.tracks[4]?.clips).toMatchObject([{ sourceId: "/score.mp3" }]);
  compose().updateSettings({ selectedMoods: ["Joyful"] });
  // Only the takes go: the chosen moods must outlive the clearing.
  compose().clearComposeTakes();
  expect(compose()).toMatchObject({
    musicTakes: [],
    settings: { selectedMoods: ["Joyful"], compositionType: "score" },
  });
});
