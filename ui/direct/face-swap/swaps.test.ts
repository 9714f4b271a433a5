import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TakeRecord } from "../../../common/takes.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { openRecentProject } from "../../film/film-commands.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { applyFaceSwap, followFaceSwaps, useFaceSwaps } from "./swaps.ts";

let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  studio = openFakeWindow();
  studio.answers["project:save"] = { success: true, projectPath: "/films/Night Shoot.qvtr" };
  useFaceSwaps.setState({ ofTake: {} });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

async function openFilm(name: string, takes: TakeRecord[] = []): Promise<void> {
  studio.answers["project:openByPath"] = {
    ...{ success: true, projectPath: `/films/${name}.qvtr`, projectName: name, settings: {}, takes },
    ...{ characters: [], actors: [], castActors: [], castAssignments: [], castAuditions: [], locations: [] },
    ...{ screenplay: null, scenes: [], shots: [], keyScene: null, lookbookFrames: {}, sceneContinuity: {} },
  };
  await openRecentProject(`/films/${name}.qvtr`);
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
const orders = () => studio.requests.filter(({ channel }) => channel === "effects:apply-face-swap");

test("a take with another face is a take of its own, and goes into the film that it was made for", async () => {
  await openFilm("Night Shoot", [take]);
  const answer = Promise.withResolvers<unknown>();
  studio.answers["effects:apply-face-swap"] = answer.promise;
  const onAdded = vi.fn();
  const swap = applyFaceSwap(take, "/face.jpg", onAdded);
  void applyFaceSwap(take, "/face.jpg", onAdded);
  expect(orders()).toHaveLength(1);
  studio.push("effects:face-swap-progress", { phase: "uploading", message: "Elsewhere", swapId: 1 });
  expect(useFaceSwaps.getState().ofTake[take.id]?.message).toBe("Uploading and processing…");

  await openFilm("Other");
  answer.resolve({ success: true, videoPath: "/fx.mp4" });
  await swap;
  expect(added()).toEqual([]);
  await openFilm("Night Shoot", [take]);
  await vi.waitFor(() => expect(added()).toHaveLength(1));
  const { thumbnailPath, ...metadata } = take.metadata;
  expect(added()[0]).toMatchObject({
    ...{ sceneNumber: 4, takeNumber: 2 },
    metadata: {
      ...metadata,
      ...{ filePath: "/fx.mp4", sourceTakeId: "take_2", fxBadge: "face-swap", fxCount: 2, rating: "unrated" },
      createdAt: expect.not.stringMatching(about.createdAt),
    },
  });
  expect(added()[0]?.metadata).not.toHaveProperty("thumbnailPath");
  expect(onAdded).toHaveBeenCalledWith(added()[0]?.id);
});

test("a window that was loaded anew asks what became of a swap, and orders none", async () => {
  await openFilm("Night Shoot", [take]);
  studio.answers["effects:apply-face-swap"] = new Promise(() => {});
  void applyFaceSwap(take, "/face.jpg", () => {});
  studio.answers["effects:apply-face-swap"] = { success: true, videoPath: "/fx.mp4" };
  for (let start = 0; start < 2; start++) followFaceSwaps()();
  await vi.waitFor(() => expect(added()).toHaveLength(1));
  expect(orders().map(({ argument }) => (argument as { isOrdered?: boolean }).isOrdered)).toEqual([
    ...[undefined, true, true],
  ]);
  followFaceSwaps()();
  expect(orders()).toHaveLength(3);
});

test("a refused swap says why, and can be ordered again", async () => {
  await openFilm("Night Shoot", [take]);
  studio.answers["effects:apply-face-swap"] = { success: false, error: "No face." };
  await applyFaceSwap(take, "/face.jpg", () => {});
  expect(useFaceSwaps.getState().ofTake[take.id]).toMatchObject({ error: "No face." });
  await applyFaceSwap(take, "/face.jpg", () => {});
  expect(orders().filter(({ argument }) => !(argument as { isOrdered?: boolean }).isOrdered)).toHaveLength(2);

  useProjectStore.getState().beginFilm();
  await applyFaceSwap(take, "/face.jpg", () => {});
  expect(useFaceSwaps.getState().ofTake[take.id]?.error).toBe("Save your project first");
});
