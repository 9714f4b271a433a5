import { afterEach, expect, test } from "vitest";
import { useComposeStore } from "../stores/compose.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { joinSounds } from "./late-sounds.ts";

afterEach(() => useComposeStore.getState().clearComposeTakes());

test("music that nobody waited for is there again, once, also when somebody waits for it after all", () => {
  const audioPath = "/films/Harbour/Music/song_1700000000000.mp3";
  const onDisk = [
    { filePath: audioPath, duration: 45 },
    { filePath: "/films/Harbour/SFX/sfx_1700000000001.mp3", duration: 5 },
  ];
  joinSounds(onDisk);
  joinSounds(onDisk);
  const compose = () => useComposeStore.getState();
  expect(compose().musicTakes).toMatchObject([{ type: "song", duration: 45, audioPath }]);
  expect(compose().sfxTakes).toHaveLength(1);

  const { id } = useTimelineStore.getState().getActiveSequence()!;
  joinSounds([{ filePath: `/films/Harbour/Music/score_${id}_1700000000002.mp3`, duration: 45 }]);
  expect(compose().musicTakes[0]?.aiDescription).toBe("Score · Master");

  const ordered = { ...compose().musicTakes[1]!, id: "ordered", mood: ["Tense"], audioPath: null };
  compose().addMusicTake(ordered);
  compose().updateMusicTake("ordered", { audioPath });
  expect(compose().musicTakes).toMatchObject([{ id: "ordered", mood: ["Tense"] }, { type: "score" }]);
});
