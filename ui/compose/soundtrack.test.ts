import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SoundtrackProgressEvent } from "../../bridge/contracts/compose.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openLastFilm } from "../film/film-commands.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { followSoundtracks, useUnscored } from "./soundtrack.ts";

const projectPath = "/films/Night Shoot.qvtr";
let tell: (event: SoundtrackProgressEvent) => void;
let stop: () => void;

beforeEach(async () => {
  const studio = openFakeWindow();
  studio.answers["project:openByPath"] = {
    ...{ success: true, projectPath, projectName: "Night Shoot", settings: {}, screenplay: null },
    ...{ characters: [], actors: [], castActors: [], castAssignments: [], castAuditions: [], locations: [] },
    ...{ takes: [], scenes: [], shots: [], keyScene: null, lookbookFrames: {}, sceneContinuity: {} },
  };
  await openLastFilm();
  stop = followSoundtracks();
  tell = (event) => studio.push("soundtrack:progress", event);
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

test("a piece ends with its sequence, replaces the earlier one and stays among the takes", async () => {
  const { createSequence, addClipToSequence } = useTimelineStore.getState();
  const sequenceId = createSequence("Harbour");
  addClipToSequence(sequenceId, "v1", {
    ...{ sourceType: "take", sourceId: "take_1", name: "Take 1", isDisabled: false },
    ...{ timelineIn: 0, timelineOut: 8, sourceIn: 0, sourceOut: 8 },
  });
  const about = { total: 2, projectPath, sequenceName: "Harbour", sequenceId };
  const piece = (time: number) =>
    tell({
      ...about,
      ...{ phase: "clip_ready", current: 1, compositionType: "score", durationSeconds: 10 },
      audioPath: `/films/Music/score_${sequenceId}_${time}.mp3`,
    });
  piece(1);
  piece(2);
  const sounds = () =>
    useTimelineStore
      .getState()
      .sequences.find(({ id }) => id === sequenceId)!
      .tracks.find(({ id }) => id === "a2")!.clips;
  await vi.waitFor(() => expect(sounds()).toHaveLength(1));
  await vi.waitFor(() =>
    expect(sounds()[0]).toMatchObject({
      sourceId: `/films/Music/score_${sequenceId}_2.mp3`,
      ...{ timelineIn: 0, timelineOut: 8, volume: 80, fadeIn: 1, fadeOut: 2, name: "Score · Harbour" },
    }),
  );
  expect(useComposeStore.getState().musicTakes.map((take) => take.aiDescription)).toEqual([
    "Score · Harbour",
    "Score · Harbour",
  ]);

  useTimelineStore.getState().toggleTrackLock("a2");
  piece(3);
  await vi.waitFor(() => expect(useComposeStore.getState().musicTakes).toHaveLength(3));
  expect(sounds()).toMatchObject([{ sourceId: expect.stringMatching("_2.mp3") }]);

  tell({ ...about, phase: "clip_error", current: 2, error: "The model is overloaded." });
  expect(useComposeStore.getState().isScoringInProgress).toBe(true);
  tell({ phase: "done", current: 2, total: 2, projectPath });
  expect(useComposeStore.getState()).toMatchObject({ isScoringInProgress: false, scoringProgress: null });
  expect(useUnscored.getState().sequences).toEqual([
    { id: sequenceId, name: "Harbour", error: "The model is overloaded." },
  ]);
});
