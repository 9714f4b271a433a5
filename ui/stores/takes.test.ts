import { beforeEach, expect, test } from "vitest";
import type { TakeRecord } from "../../common/takes.ts";
import { useTakesStore } from "./takes.ts";

const takes = () => useTakesStore.getState();
beforeEach(() => takes().clearAllTakes());

function record(sceneNumber: number, takeNumber: number, segmentNumber = 1): string {
  const fields = { sceneNumber, takeNumber, segmentNumber, id: "given" };
  const metadata = { rating: "unrated", filePath: "/t.mp4" } as TakeRecord["metadata"];
  return takes().addTake({ ...fields, metadata });
}

test("takes are numbered through a scene, and have ids of their own", () => {
  const ids = [record(1, 1), record(1, 5, 2), record(2, 9)];
  expect(ids[0]).toMatch(/^take_\d{13}_[a-z0-9]+$/);
  expect(new Set(ids).size).toBe(3);
  expect(takes().getNextTakeNumber(1, 1)).toBe(6);
  expect(takes().getNextTakeNumber(3, 7)).toBe(1);
  expect(takes().getTakesForSegment(1, 2)).toHaveLength(1);
});

test("rating a take concerns its own scene only", () => {
  const first = record(1, 1);
  const second = record(2, 1);
  const [one, two] = [takes().getTakesForScene(1), takes().getTakesForScene(2)];
  takes().updateTakeRating(first, "green");
  expect(takes().getTakesForScene(1)).not.toBe(one);
  expect(takes().getTakeById(first)?.metadata).toMatchObject({ rating: "green", filePath: "/t.mp4" });
  expect(takes().getTakesForScene(2)).toBe(two);

  const before = takes();
  takes().updateTakeRating(first, "green");
  takes().updateTakeNotes("nobody", "", "");
  takes().removeTake("nobody");
  expect(takes()).toBe(before);
  takes().removeTake(second);
  expect(takes().getTakesForScene(2)).toEqual([]);
});

test("a removed take's video is remembered until it is used again", () => {
  takes().removeTake(record(1, 1));
  expect(takes().removedVideos).toEqual(["/t.mp4"]);
  record(2, 1);
  expect(takes().removedVideos).toEqual([]);
});
