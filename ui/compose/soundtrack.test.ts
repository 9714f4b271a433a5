/*
 * Runs the scoring of sequences from createSoundtrack through to the timeline, with a fake window
 * whose answers stand in for the bridge. Each test builds its sequences in the real stores, sets
 * its own answer for "compose:create-soundtrack", calls createSoundtrack and reads what the stores
 * then hold. The answers reach the stores through the two watchers that beforeEach starts, so the
 * tests wait with vi.waitFor for the takes and clips rather than count on the call's end.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SoundtrackRequest } from "../../bridge/contracts/compose.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openedFilm } from "../../test/opened-film.ts";
import { openLastFilm } from "../film/film-commands.ts";
import { ordersOf } from "../film/orders.ts";
import { takeInOrders } from "../frame/take-in.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { showSoundsInWork } from "./sounds-in-work.ts";
import { createSoundtrack, whyUnscored } from "./soundtrack.ts";

const projectPath = "/films/Night Shoot.qvtr";
let studio: ReturnType<typeof openFakeWindow>;
let stops: (() => void)[];

// The answers must stand before openLastFilm asks for them. The watchers' stop functions are kept
// for afterEach.
beforeEach(async () => {
  studio = openFakeWindow();
  studio.answers["project:openByPath"] = openedFilm(projectPath);
  studio.answers["project:save"] = { success: true, projectPath, projectName: "Night Shoot" };
  await openLastFilm();
  stops = [takeInOrders(), showSoundsInWork()];
});
afterEach(() => {
  // A watcher left running would go on writing to the shared stores during the next test.
  for (const stop of stops) stop();
  vi.unstubAllGlobals();
});

test("a piece ends with its sequence, replaces the earlier one, stays among the takes and through Undo", async () => {
  const timeline = useTimelineStore.getState;
  const sequenceId = timeline().createSequence("Harbour");
  timeline().setActiveSequence(sequenceId);
  const shot = timeline().addClipToSequence(sequenceId, "v1", {
    ...{ sourceType: "take", sourceId: "take_1", name: "Take 1", isDisabled: false },
    ...{ timelineIn: 0, timelineOut: 8, sourceIn: 0, sourceOut: 8 },
  });
  // The shot now runs from 2 to 10, so the sequence ends at 10 and a piece of 20 seconds has to be
  // cut to 10. The move is also the step that Undo takes back further down.
  timeline().moveClip(shot, 2);

  let pieces = 0;
  // The counter is read at the call, so an expectation names the file of the latest answer: _1
  // after the first round, _2 after the second.
  const musicOf = (id: string) => `/films/Music/score_${id}_${pieces}.mp3`;
  studio.answers["compose:create-soundtrack"] = ({ sequences }: { sequences: { id: string }[] }) => {
    pieces += 1;
    return { success: true, pieces: [{ audioPath: musicOf(sequences[0]!.id), durationSeconds: 20 }] };
  };
  const takes = () => useComposeStore.getState().musicTakes.map((take) => take.aiDescription);
  const sounds = () =>
    timeline()
      .sequences.find(({ id }) => id === sequenceId)!
      .tracks.find(({ id }) => id === "a2")!.clips;
  // After two rounds there are two takes, yet A2 holds a single clip, that of the second piece.
  for (const count of [1, 2]) {
    await createSoundtrack();
    await vi.waitFor(() => expect(takes()).toHaveLength(count));
  }
  expect(sounds()).toMatchObject([
    {
      sourceId: musicOf(sequenceId),
      ...{ timelineIn: 0, timelineOut: 10, volume: 80, fadeIn: 1, fadeOut: 2, name: "Score · Harbour" },
    },
  ]);
  // Undo takes back the move of the shot, which starts at 0 again, and not the arrival of the
  // music, which came later.
  timeline().undo();
  expect(timeline().getActiveSequence()!.tracks[0]!.clips).toMatchObject([{ timelineIn: 0 }]);
  expect(sounds()).toMatchObject([{ sourceId: musicOf(sequenceId) }]);

  // On a locked A2 the third piece joins the takes only: the counter stands at 3, while the clip
  // still plays the file ending in _2.mp3.
  timeline().toggleTrackLock("a2");
  await createSoundtrack();
  await vi.waitFor(() => expect(takes()).toEqual(["Score · Harbour", "Score · Harbour", "Score · Harbour"]));
  expect(sounds()).toMatchObject([{ sourceId: expect.stringMatching("_2.mp3") }]);
});

test("a scene that has become shorter is scored at its new length, whatever plays below it", async () => {
  const timeline = useTimelineStore.getState;
  const sequenceId = timeline().createSequence("Harbour");
  const shot = timeline().addClipToSequence(sequenceId, "v1", {
    ...{ sourceType: "take", sourceId: "take_1", name: "Take 1", isDisabled: false },
    ...{ timelineIn: 0, timelineOut: 8, sourceIn: 0, sourceOut: 8 },
  });
  const lengths: number[] = [];
  studio.answers["compose:create-soundtrack"] = ({ sequences: [each] }: SoundtrackRequest) => {
    // push returns the new length of the list, so it notes the duration asked for and numbers the
    // file at once: 1, then 2.
    const audioPath = `/films/Music/score_${each!.id}_${lengths.push(each!.duration)}.mp3`;
    return { success: true, pieces: [{ audioPath, durationSeconds: 10 }] };
  };
  const piece = () => timeline().sequences.find(({ id }) => id === sequenceId)!.tracks[4]!.clips[0];
  await createSoundtrack([sequenceId]);
  await vi.waitFor(() => expect(piece()).toMatchObject({ timelineOut: 8 }));
  // The first piece still reaches to 8 while the shot ends at 5. If the piece were measured too,
  // the second request would ask for 8 again.
  timeline().updateClip(shot, { timelineOut: 5 });
  await createSoundtrack([sequenceId]);
  await vi.waitFor(() => expect(piece()).toMatchObject({ timelineOut: 5 }));
  expect(lengths).toEqual([8, 5]);
});

test("the composer hears of the scene that a sequence shows", async () => {
  const timeline = useTimelineStore.getState();
  // The records hold just the fields that finding a scene needs, hence the casts.
  useProductionStore.setState({ scenes: [{ number: 3 }, { number: 4 }] as never });
  useTakesStore.setState({
    takes: [3, 4].map((number) => ({ id: `${number}`, sceneNumber: number })) as never,
  });
  // The take "3" belongs to scene 3 and "4" to scene 4, so the reels show one scene, two scenes
  // and none. The ids also serve as start times, 3 to 4 and 4 to 5, so the clips don't overlap.
  const shown = [["3"], ["3", "4"], []];
  const ids = shown.map((takes, index) => {
    const id = timeline.createSequence(`Reel ${index}`);
    for (const sourceId of takes) {
      const clip = {
        sourceType: "take",
        sourceId,
        timelineIn: +sourceId,
        timelineOut: +sourceId + 1,
      } as const;
      timeline.addClipToSequence(id, "v1", {
        ...clip,
        name: "",
        isDisabled: false,
        sourceIn: 0,
        sourceOut: 1,
      });
    }
    return id;
  });
  const scenes: unknown[] = [];
  studio.answers["compose:create-soundtrack"] = ({ sequences: [each] }: SoundtrackRequest) => {
    scenes.push(each!.sceneId);
    return { success: true, pieces: [] };
  };
  await createSoundtrack(ids);
  // Only the first reel has a single scene to name. The requests are expected in the order of the
  // ids.
  expect(scenes).toEqual([3, undefined, undefined]);
});

test("sequences that got no music are known until they have some", async () => {
  const names = ["Harbour", "Train", "Quay", "Kitchen", "Attic"];
  const ids = names.map((name) => useTimelineStore.getState().createSequence(name));
  // Four of the five sequences share this held answer, so the state can be read while their orders
  // are in work.
  const answer = Promise.withResolvers<object>();
  studio.answers["compose:create-soundtrack"] = ({ sequences: [each] }: SoundtrackRequest) =>
    each!.name === "Train" ? { success: false, error: "No word came." } : answer.promise;
  // Not awaited yet: the progress must show as soon as the orders are placed.
  const scored = createSoundtrack(ids);
  expect(useComposeStore.getState()).toMatchObject({
    isScoringInProgress: true,
    scoringProgress: { current: 1, total: 5, sequenceName: "Harbour" },
  });
  answer.resolve({ success: false, error: "No credit left." });
  await scored;
  expect(useComposeStore.getState()).toMatchObject({ isScoringInProgress: false, scoringProgress: null });
  // The failed orders keep the order of the sequences, although Train had its answer before the
  // others.
  const { failed } = ordersOf("score");
  expect(failed.map(({ place }) => place)).toEqual(ids);
  // Four sequences share one reason, so three are named and the last is counted. Train has its own
  // reason and stands apart.
  expect(whyUnscored(failed)).toBe(
    "No music for Harbour, Quay, Kitchen and 1 more (No credit left.), Train (No word came.)",
  );
});
