import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EffectQueueItem } from "../../../common/edit/effect-queue.ts";
import type { Order } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import { keepFakeLedger } from "../../../test/fake-ledger.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { closeProject, openRecentProject } from "../../film/film-commands.ts";
import { takeInOrders } from "../../frame/take-in.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { applyEffect, changeEffects, takeClips } from "./restyle.ts";

const harbour = "/films/Harbour.qvtr";
const channel = "kling:restyle-clip";

let studio: ReturnType<typeof openFakeWindow>;
let films = 0;
/** Orders that wait for their clips, oldest first. */
let filming: PromiseWithResolvers<Result>[];
let orders: Order[];
let stop: () => void;

beforeEach(async () => {
  studio = openFakeWindow();
  filming = [];
  const lists = ["scenes", "characters", "actors", "castActors", "castAssignments", "castAuditions"].concat(
    ...["locations", "takes", "shots"],
  );
  studio.answers["project:openByPath"] = (projectPath: string) => ({
    ...Object.fromEntries(lists.map((list) => [list, []])),
    ...{ success: true, settings: { aspectRatio: "2.39:1" }, screenplay: null, keyScene: null },
    ...{ lookbookFrames: {}, sceneContinuity: {}, projectPath, projectName: "Harbour" },
  });
  studio.answers["project:save"] = { success: true, projectPath: harbour, projectName: "Harbour" };
  orders = keepFakeLedger(studio, channel, () => {
    filming.push(Promise.withResolvers());
    return filming.at(-1)!.promise;
  });
  films += 1;
  await openRecentProject(`${harbour}${films}`);
  stop = takeInOrders();
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

const clip = (id: string, duration: number): EffectQueueItem => {
  return { type: "take", id, name: `Clip ${id}`, duration, filePath: `/${id}.mp4` };
};
const sent = () => studio.requests.filter((request) => request.channel === channel);
const ordered = (count: number) => vi.waitFor(() => expect(sent()).toHaveLength(count));
const arrive = (order: number) =>
  filming[order]!.resolve({ success: true, videoPath: `/restyle_${order}.mp4` } as Result);
const inBin = () =>
  useImportedMediaStore.getState().videos.map(({ name, filePath }) => `${name} ${filePath}`);

test("a batch is ordered clip by clip in the same words, and a second press orders nothing", async () => {
  takeClips([clip("a", 3.4), clip("b", 9.6), clip("c", 20)]);
  changeEffects({ presetId: "add-fog", custom: "  at dawn " });
  void applyEffect();
  await applyEffect();
  await ordered(1);
  arrive(0);
  await ordered(2);
  filming[1]!.resolve({ success: false, error: "No." });
  await ordered(3);
  arrive(2);
  await vi.waitFor(() => expect(inBin()).toHaveLength(2));
  expect(sent().map(({ argument }) => argument)).toMatchObject([
    {
      videoPath: "/a.mp4",
      duration: 5,
      aspectRatio: "16:9",
      prompt: expect.stringMatching(/exactly. at dawn$/),
    },
    { videoPath: "/b.mp4", duration: 10 },
    { videoPath: "/c.mp4", duration: 15 },
  ]);
  expect(inBin()).toEqual(["Clip a — Add Fog /restyle_0.mp4", "Clip c — Add Fog /restyle_2.mp4"]);
});

test("a clip waits for its film, and nothing more is ordered by itself for one that was closed", async () => {
  takeClips([clip("a", 5), clip("b", 5)]);
  changeEffects({ custom: "storm" });
  void applyEffect();
  await ordered(1);
  await closeProject();
  arrive(0);
  await vi.waitFor(() => expect(orders[0]).toHaveProperty("answer"));
  expect(inBin()).toEqual([]);
  await openRecentProject(`${harbour}${films}`);
  await vi.waitFor(() => expect(inBin()).toEqual(["Clip a — Custom /restyle_0.mp4"]));
  expect(sent()).toHaveLength(1);
  void applyEffect();
  await ordered(2);
  expect(sent()[1]?.argument).toMatchObject({ videoPath: "/b.mp4", prompt: "storm" });
});

test("a clip that is paid for and out of reach keeps the next one from nobody, and is not ordered again", async () => {
  takeClips([clip("a", 5), clip("b", 5)]);
  changeEffects({ custom: "storm" });
  const pressed = applyEffect();
  await ordered(1);
  const setback = { success: false, error: "There was no word of the clip for too long." };
  studio.push("orders:changed", { ...orders[0], isLate: true, setback });
  await pressed;
  void applyEffect();
  await ordered(2);
  expect(sent()[1]?.argument).toMatchObject({ videoPath: "/b.mp4" });
  arrive(1);
  arrive(0);
  await vi.waitFor(() => expect(inBin()).toHaveLength(2));
  expect(sent()).toHaveLength(2);
});
