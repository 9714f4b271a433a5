import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EffectQueueItem } from "../../../common/edit/effect-queue.ts";
import type { Order } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import { keepFakeLedger } from "../../../test/fake-ledger.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { openedFilm } from "../../../test/opened-film.ts";
import { closeProject, openRecentProject } from "../../film/film-commands.ts";
import { ordersOf } from "../../film/orders.ts";
import { takeInOrders } from "../../frame/take-in.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { applyEffect, changeEffects, restyle, takeClips } from "./restyle.ts";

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
  studio.answers["project:openByPath"] = (projectPath: string) =>
    openedFilm(projectPath, { settings: { aspectRatio: "2.39:1" } });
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

test("a batch is ordered once, all in the same words, and what failed can be ordered again", async () => {
  takeClips([clip("a", 3.4), clip("b", 9.6), clip("c", 20)]);
  changeEffects({ presetId: "add-fog", custom: "  at dawn " });
  void applyEffect();
  await applyEffect();
  await ordered(3);
  arrive(0);
  filming[1]!.resolve({ success: false, error: "No." });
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

  changeEffects({ presetId: "add-snow" });
  void restyle(ordersOf("restyle").failed.map(({ about }) => about));
  await ordered(4);
  expect(sent()[3]).toMatchObject({ argument: sent()[1]!.argument });
});

test("a batch goes on without its film, and is there when that opens", async () => {
  takeClips([clip("a", 5), clip("b", 5)]);
  changeEffects({ custom: "storm" });
  void applyEffect();
  await ordered(2);
  await closeProject();
  arrive(0);
  arrive(1);
  await vi.waitFor(() => expect(orders.every(({ answer }) => answer)).toBe(true));
  expect(inBin()).toEqual([]);
  await openRecentProject(`${harbour}${films}`);
  await vi.waitFor(() =>
    expect(inBin()).toEqual(["Clip a — Custom /restyle_0.mp4", "Clip b — Custom /restyle_1.mp4"]),
  );
});

test("a clip that is paid for and out of reach keeps the panel from nobody", async () => {
  takeClips([clip("a", 5)]);
  changeEffects({ custom: "storm" });
  const pressed = applyEffect();
  await ordered(1);
  const setback = { success: false, error: "There was no word of the clip for too long." };
  studio.push("orders:changed", { ...orders[0], isLate: true, setback });
  await pressed;
  takeClips([clip("b", 5)]);
  changeEffects({ custom: "storm" });
  void applyEffect();
  await ordered(2);
  arrive(1);
  arrive(0);
  await vi.waitFor(() => expect(inBin()).toHaveLength(2));
});
