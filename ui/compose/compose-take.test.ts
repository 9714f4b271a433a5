import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openedFilm } from "../../test/opened-film.ts";
import { keepSession, noConnection } from "../access-token.ts";
import { closeProject, openRecentProject } from "../film/film-commands.ts";
import { useOrders } from "../film/orders.ts";
import { takeInOrders } from "../frame/take-in.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { compose } from "./compose-take.ts";
import { useMusicSettings } from "./music-settings.ts";
import { generateSfxTake } from "./sound-effect.ts";
import { showSoundsInWork } from "./sounds-in-work.ts";

const projectPath = "/films/Night Shoot.qvtr";
let studio: ReturnType<typeof openFakeWindow>;
let stops: (() => void)[];
beforeEach(() => {
  studio = openFakeWindow();
  studio.answers["project:openByPath"] = openedFilm(projectPath);
  studio.answers["project:save"] = { success: true, projectPath, projectName: "Night Shoot" };
  stops = [takeInOrders(), showSoundsInWork()];
});
afterEach(() => {
  for (const stop of stops) stop();
  keepSession(null);
  vi.unstubAllGlobals();
});

const orders = (channel: string) => studio.requests.filter((request) => request.channel === channel);

test("what is made stands among the takes, also in a reloaded window, and goes again when it fails", async () => {
  const take = {
    ...{ id: "music-take-1", type: "score", mood: [], genre: [], duration: 30, rating: null },
    ...{
      aiDescription: "Generating…",
      audioPath: null,
      createdAt: new Date(0).toISOString(),
      sceneNumbers: [4],
    },
  };
  const order = { id: "one", kind: "music", place: "film", about: { take }, film: projectPath };
  const more = { orderedAt: new Date().toISOString(), folders: [], files: [] };
  studio.answers["orders:list"] = [{ ...order, ...more }];
  await openRecentProject(projectPath);
  await vi.waitFor(() => expect(useComposeStore.getState().musicTakes).toMatchObject([{ id: take.id }]));
  expect(useComposeStore.getState()).toMatchObject({ isLoading: true, isSfxLoading: false });
  studio.push("orders:changed", { id: "one", answer: { success: true, audioPath: "/score.mp3" } });
  await vi.waitFor(() =>
    expect(useComposeStore.getState()).toMatchObject({
      ...{ musicTakes: [{ id: take.id, audioPath: "/score.mp3", createdAt: new Date(0) }], isLoading: false },
    }),
  );

  useComposeStore.setState({ sfxDirection: "Rain" });
  const sound = Promise.withResolvers<object>();
  studio.answers["compose:sfx-generate"] = sound.promise;
  const made = generateSfxTake();
  expect(useComposeStore.getState()).toMatchObject({ isSfxLoading: true, sfxTakes: [{ audioPath: null }] });
  await generateSfxTake();
  sound.resolve({ success: false, error: "No credit left." });
  await made;
  await vi.waitFor(() =>
    expect(useComposeStore.getState()).toMatchObject({ sfxTakes: [], sfxError: "No credit left." }),
  );
  expect(orders("compose:sfx-generate")).toHaveLength(1);
  useComposeStore.getState().setSfxError(null);
  expect(orders("orders:close").at(-1)?.argument).toHaveLength(1);
});

test("why nothing was ordered is told also in a film that was given its place on the way", async () => {
  await openRecentProject(projectPath);
  await closeProject();
  studio.answers["preferences:save"] = { success: false };
  studio.answers["project:saveAs"] = { success: true, projectPath, projectName: "Night Shoot" };
  useTakesStore.setState({ takes: [{ id: "take", sceneNumber: 4, metadata: {} }] as never });
  useComposeStore.setState({ sfxDirection: "Rain" });
  keepSession({ access_token: "", refresh_token: "", expires_at: 1 } as never);
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")));
  await generateSfxTake();
  await vi.waitFor(() =>
    expect(useComposeStore.getState()).toMatchObject({ sfxTakes: [], sfxError: noConnection }),
  );
});

test("why a film has no music is told in that film alone, until it is read", async () => {
  await openRecentProject(projectPath);
  useProductionStore.setState({ scenes: [{ number: 4 }] as never });
  studio.answers["compose:generate"] = { success: false, error: "No credit left." };
  await compose();
  const told = () => useComposeStore.getState().composeError;
  await vi.waitFor(() => expect(told()).toBe("No credit left."));
  const { orders: inLedger } = useOrders.getState();
  studio.answers["orders:list"] = () => [...inLedger];

  studio.answers["project:openByPath"] = openedFilm("/films/Harbour.qvtr");
  await openRecentProject("/films/Harbour.qvtr");
  await vi.waitFor(() => expect(told()).toBeNull());
  studio.answers["project:openByPath"] = openedFilm(projectPath);
  await openRecentProject(projectPath);
  await vi.waitFor(() => expect(told()).toBe("No credit left."));
});

test("a piece is as long as the pictures of its sequence, and without any as long as the best takes", async () => {
  await openRecentProject(projectPath);
  useProductionStore.setState({ scenes: [{ number: 4 }] as never });
  useTakesStore.setState({ takes: [{ id: "take", sceneNumber: 4, metadata: { duration: 20 } }] as never });
  studio.answers["compose:generate"] = { success: true, audioPath: "/score.mp3" };
  await compose();
  const { addClipToTrack, createSequence, setActiveSequence } = useTimelineStore.getState();
  setActiveSequence(createSequence("Harbour"));
  const clip = { sourceId: "take", name: "", isDisabled: false, timelineIn: 0, sourceIn: 0 };
  addClipToTrack("a2", { ...clip, sourceType: "audio", timelineOut: 60, sourceOut: 60 });
  addClipToTrack("v1", { ...clip, sourceType: "take", timelineOut: 13, sourceOut: 13 });
  await compose();
  expect(orders("compose:generate").slice(-2)).toMatchObject([
    { argument: { durationSeconds: 20, assembledPrompt: expect.stringContaining("a 20-second") } },
    { argument: { durationSeconds: 13, assembledPrompt: expect.stringContaining("a 13-second") } },
  ]);
  // The script may lose a scene that was filmed.
  useProductionStore.setState({ scenes: [{ number: 5 }] as never });
  await compose();
  expect(orders("compose:generate").at(-1)).toMatchObject({ argument: { durationSeconds: 13 } });
  expect(orders("compose:generate")).toHaveLength(3);
});

test("what was written for one film's music is not sent for another one, and is there again with its film", async () => {
  await openRecentProject(projectPath);
  const directions = { musicDirection: "Strings as he jumps", sfxDirection: "A splash" };
  const song = { lyrics: "Down, down", customPrompt: "No drums" };
  useComposeStore.setState(directions);
  useMusicSettings.setState(song);
  await closeProject();
  expect(useComposeStore.getState()).toMatchObject({ musicDirection: "", sfxDirection: "" });
  expect(useMusicSettings.getState()).toMatchObject({ lyrics: "", customPrompt: "" });
  await openRecentProject(projectPath);
  expect(useComposeStore.getState()).toMatchObject(directions);
  expect(useMusicSettings.getState()).toMatchObject(song);
});
