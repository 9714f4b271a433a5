import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openRecentProject } from "../film/film-commands.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { compose, followMusic } from "./compose-take.ts";
import { followSoundEffects, generateSfxTake } from "./sound-effect.ts";

const projectPath = "/films/Night Shoot.qvtr";
let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  studio = openFakeWindow();
  studio.answers["project:openByPath"] = {
    ...{ success: true, projectPath, projectName: "Night Shoot", settings: {}, screenplay: null },
    ...{ characters: [], actors: [], castActors: [], castAssignments: [], castAuditions: [], locations: [] },
    ...{ takes: [], scenes: [], shots: [], keyScene: null, lookbookFrames: {}, sceneContinuity: {} },
  };
});
afterEach(() => vi.unstubAllGlobals());

const orders = (channel: string) => studio.requests.filter((request) => request.channel === channel);
const kept = (key: string) => JSON.parse(studio.localStorage.getItem(key) ?? "[]") as unknown[];

test("a reloaded window still gets the music that it ordered, and orders none again", async () => {
  const take = {
    ...{ id: "music-take-1", type: "score", mood: [], genre: [], duration: 30, rating: null },
    ...{ aiDescription: "Generating…", audioPath: null, createdAt: new Date(0), sceneNumbers: [4] },
  };
  studio.localStorage.setItem("qvtr:music-orders", JSON.stringify([{ id: take.id, projectPath, take }]));
  const piece = Promise.withResolvers<object>();
  studio.answers["compose:generate"] = piece.promise;
  followMusic();
  followMusic();
  await openRecentProject(projectPath);
  await vi.waitFor(() => expect(useComposeStore.getState().musicTakes).toEqual([take]));
  expect(useComposeStore.getState().isLoading).toBe(true);
  piece.resolve({ success: true, audioPath: "/score.mp3" });
  await vi.waitFor(() =>
    expect(useComposeStore.getState().musicTakes).toMatchObject([{ id: take.id, audioPath: "/score.mp3" }]),
  );
  expect(orders("compose:generate")).toMatchObject([{ about: { order: take.id, isRepeat: true } }]);
  expect(kept("qvtr:music-orders")).toEqual([]);
});

test("a piece is as long as the pictures of its sequence, and without any as long as the best takes", async () => {
  await openRecentProject(projectPath);
  useProductionStore.setState({ scenes: [{ number: 4 }] as never });
  useTakesStore.setState({ takes: [{ id: "take", sceneNumber: 4, metadata: { duration: 20 } }] as never });
  studio.answers["compose:generate"] = { success: true, audioPath: "/score.mp3" };
  await compose();
  const { addClipToTrack } = useTimelineStore.getState();
  const clip = { sourceId: "take", name: "", isDisabled: false, timelineIn: 0, sourceIn: 0 };
  addClipToTrack("a2", { ...clip, sourceType: "audio", timelineOut: 60, sourceOut: 60 });
  addClipToTrack("v1", { ...clip, sourceType: "take", timelineOut: 13, sourceOut: 13 });
  await compose();
  expect(orders("compose:generate").slice(-2)).toMatchObject([
    { argument: { durationSeconds: 20, assembledPrompt: expect.stringContaining("a 20-second") } },
    { argument: { durationSeconds: 13, assembledPrompt: expect.stringContaining("a 13-second") } },
  ]);
});

test("a sound effect is remembered until it is there, and goes again when it fails", async () => {
  await openRecentProject(projectPath);
  useComposeStore.setState({ sfxDirection: "Rain" });
  const sound = Promise.withResolvers<object>();
  studio.answers["compose:sfx-generate"] = sound.promise;
  const made = generateSfxTake();
  const [{ id } = { id: "" }] = useComposeStore.getState().sfxTakes;
  expect(kept("qvtr:sfx-orders")).toMatchObject([{ id, projectPath, take: { description: "Rain" } }]);
  followSoundEffects();
  sound.resolve({ success: false, error: "No credit left." });
  await made;
  expect(useComposeStore.getState()).toMatchObject({ sfxTakes: [], sfxError: "No credit left." });
  expect(orders("compose:sfx-generate")).toHaveLength(1);
  expect(kept("qvtr:sfx-orders")).toEqual([]);
});
