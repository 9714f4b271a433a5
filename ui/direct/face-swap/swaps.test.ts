import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Result } from "../../../common/result.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { keepFakeLedger } from "../../../test/fake-ledger.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { openedFilm } from "../../../test/opened-film.ts";
import { openRecentProject } from "../../film/film-commands.ts";
import { useLateToasts } from "../../film/late-toasts.ts";
import { ordersOf } from "../../film/orders.ts";
import { takeInOrders } from "../../frame/take-in.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { applyFaceSwap } from "./swaps.ts";

let studio: ReturnType<typeof openFakeWindow>;
let stop: () => void;
beforeEach(() => {
  studio = openFakeWindow();
  studio.answers["project:save"] = { success: true, projectPath: "/films/Night Shoot.qvtr" };
  useDirectRunStore.setState({ pendingTakeSelection: null });
  useLateToasts.setState({ toasts: [] });
  stop = takeInOrders();
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

async function openFilm(name: string, takes: TakeRecord[] = []): Promise<void> {
  const film = `/films/${name}.qvtr`;
  studio.answers["project:openByPath"] = openedFilm(film, { takes });
  await openRecentProject(film);
}

const about = { sceneNumber: 4, segmentNumber: 1, takeNumber: 2, createdAt: "2026-03-01T10:00:00.000Z" };
const take: TakeRecord = {
  id: "take_2",
  ...about,
  metadata: {
    ...{ ...about, sceneHeading: "INT. BAR", duration: 6, rating: "green", filePath: "/take.mp4" },
    ...{ thumbnailPath: "/thumb.jpg", fxCount: 1, notesBeforeTake: "Slower" },
  },
};
const added = () => useTakesStore.getState().takes.filter(({ id }) => id !== take.id);

const { thumbnailPath, ...metadata } = take.metadata;

test("a take with another face is a take of its own, and goes into the film that it was made for, once", async () => {
  await openFilm("Night Shoot", [take]);
  const swapping = Promise.withResolvers<Result>();
  const orders = keepFakeLedger(studio, "effects:apply-face-swap", () => swapping.promise);
  void applyFaceSwap(take, "/face.jpg");
  await vi.waitFor(() => expect(orders).toMatchObject([{ kind: "swap", place: "take_2" }]));

  await openFilm("Other");
  swapping.resolve({ success: true, videoPath: "/fx.mp4" } as Result);
  await vi.waitFor(() => expect(orders[0]).toHaveProperty("answer"));
  expect(added()).toEqual([]);
  await openFilm("Night Shoot", [take]);
  await vi.waitFor(() => expect(added()).toHaveLength(1));
  studio.push("orders:changed", {
    ...orders[0],
    id: "again",
    answer: { success: true, videoPath: "/fx.mp4" },
  });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(added()).toMatchObject([
    {
      ...{ sceneNumber: 4, takeNumber: 2 },
      metadata: {
        ...metadata,
        ...{ filePath: "/fx.mp4", sourceTakeId: "take_2", fxBadge: "face-swap", fxCount: 2 },
        ...{ rating: "unrated", createdAt: expect.not.stringMatching(about.createdAt) },
      },
    },
  ]);
  expect(added()[0]?.metadata).not.toHaveProperty("thumbnailPath");
  // Nobody saw it come, so another take may be on view.
  expect(useDirectRunStore.getState().pendingTakeSelection).toBeNull();
});

test("whoever waits for a new face gets it on view", async () => {
  await openFilm("Night Shoot", [take]);
  keepFakeLedger(studio, "effects:apply-face-swap", () => ({ success: true, videoPath: "/fx.mp4" }));
  await applyFaceSwap(take, "/face.jpg");
  await vi.waitFor(() => expect(added()).toHaveLength(1));
  const [{ id: takeId } = take] = added();
  expect(useDirectRunStore.getState().pendingTakeSelection).toEqual({ sceneNumber: 4, takeId });
});

test("whoever has closed the dialog meanwhile hears that a new face has failed, and finds there why", async () => {
  await openFilm("Night Shoot", [take]);
  useProjectStore.setState({ appMode: "direct", selectedSceneNumber: 4 });
  keepFakeLedger(studio, "effects:apply-face-swap", () => ({ success: false, error: "No face is seen." }));
  const toasts = () => useLateToasts.getState().toasts;
  useDirectRoom.setState({ swappedTakeId: take.id });
  await applyFaceSwap(take, "/face.jpg");
  await vi.waitFor(() => expect(ordersOf("swap").failed).toHaveLength(1));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(toasts()).toEqual([]);

  useDirectRoom.setState({ swappedTakeId: null });
  await applyFaceSwap(take, "/face.jpg");
  await vi.waitFor(() => expect(toasts()).toMatchObject([{ hasFailed: true, room: "direct" }]));
  toasts()[0]!.open!();
  expect(useDirectRoom.getState().swappedTakeId).toBe(take.id);
});
