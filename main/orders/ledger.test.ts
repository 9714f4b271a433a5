import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { PictureSlot } from "../../common/direct/picture-slot.ts";
import { newId } from "../../common/identifiers.ts";
import type { NewOrder } from "../../common/orders.ts";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { noteInOrder } from "../order-in-work.ts";
import { makeRoom } from "../services/claim-job.ts";
import { noteJob, openJobsIn, strikeOut } from "../services/open-jobs.ts";
import { projectHandlers } from "../storage/project-handlers.ts";
import { createProjectStructure } from "../storage/project-writer.ts";
import { answerOf, endWithLastJob, keepOrder } from "./keep-order.ts";
import { closeOrders, freeOpeningFrames, moveOrders, ordersInWork, ordersOf } from "./ledger.ts";

let studio: TestStudio;
let film: string;
let media: string;
const place = (name: string) => path.join(studio.folders.films, `${name}.qvtr`);
const written = () => {
  const folder = path.join(studio.folders.data, "orders");
  return fs.existsSync(folder) ? fs.readdirSync(folder) : [];
};

beforeEach(() => {
  studio = createTestStudio();
  film = place("Harbour");
  media = path.join(studio.folders.films, "Harbour/Auditions/scene-4");
  createProjectStructure(studio, film);
  studio.project.path = film;
});

const audition = (id: string): NewOrder => ({
  ...{ id, kind: "audition", place: "scene-4" },
  about: { sceneNumber: 4, roleAssignments: [] },
});
const tape = { success: true as const, videoPath: "/tape.mp4", durationSeconds: 5, actorUpdates: [] };
const job = { endpoint: "kling", jobId: "7", orderedAt: "2026-03-14T15:09:26Z", name: "audition_" };

test("two presses in one moment order once, and both hear of it; the place is free again afterwards", async () => {
  const work = vi.fn(async () => tape);
  const answers = await Promise.all([
    keepOrder(studio, audition("one"), film, work),
    keepOrder(studio, audition("two"), film, work),
  ]);
  expect([answers, work.mock.calls.length]).toEqual([[tape, tape], 1]);
  expect(ordersOf(studio)).toMatchObject([{ id: "one", answer: tape }]);
  await keepOrder(studio, audition("three"), film, work);
  expect(work).toHaveBeenCalledTimes(2);
  closeOrders(studio, ["one", "three"]);
  expect(written()).toEqual([]);
});

test("what can't be written down, or is for another film, isn't ordered", async () => {
  const work = vi.fn(async () => tape);
  const refused = expect.objectContaining({ error: expect.stringMatching(/Another project|No project/) });
  expect(await keepOrder(studio, audition("one"), place("Other"), work)).toEqual(refused);
  studio.project.path = null;
  expect(await keepOrder(studio, audition("one"), film, work)).toMatchObject(refused);
  studio.project.path = film;

  const disk = vi.spyOn(fs, "writeFileSync").mockImplementation(() => {
    throw Object.assign(new Error("no space left on device"), { code: "ENOSPC" });
  });
  const answer = await keepOrder(studio, audition("one"), film, work);
  disk.mockRestore();
  expect(answer).toEqual({ success: false, error: "The disk is full. So nothing was ordered." });
  expect([work.mock.calls, written(), ordersOf(studio)]).toEqual([[], [], []]);
});

test("a failure is none while a job is open, and a place is barred for an hour at most", async () => {
  const answer = keepOrder(studio, audition("one"), film, async () => {
    makeRoom(media);
    noteJob(media, job);
    throw new Error("There was no word of the clip for too long.");
  });
  await vi.waitFor(() => expect(ordersOf(studio)[0]).toMatchObject({ isLate: true }));
  const [order] = ordersOf(studio);
  expect(order).toMatchObject({
    folders: [media],
    setback: { error: "There was no word of the clip for too long." },
  });
  expect(ordersInWork(studio)).toEqual([]);

  const work = vi.fn(async () => tape);
  void keepOrder(studio, audition("two"), film, work);
  expect(work).not.toHaveBeenCalled();
  studio.clock.advance(60 * 60_000);
  await keepOrder(studio, audition("three"), film, work);
  expect(work).toHaveBeenCalledTimes(1);

  strikeOut(media, openJobsIn(media)[0]!, "refused");
  await endWithLastJob(studio, order!);
  expect(await answer).toEqual({ success: false, error: "There was no word of the clip for too long." });
});

test("what an older studio kept for unfinished actors is found under its old name, and can be closed", async () => {
  const folder = path.join(studio.folders.data, "unfinished-actors");
  fs.mkdirSync(folder, { recursive: true });
  const answer = { success: true, imagePath: "/ada.png" };
  fs.writeFileSync(path.join(folder, "headshot-1.json"), JSON.stringify(answer));
  expect(await answerOf(studio, "headshot-1.json")).toEqual(answer);
  const later = createTestStudio({ home: studio.folders.home });
  expect(await answerOf(later, "headshot-1.json")).toEqual(answer);
  closeOrders(later, ["headshot-1.json"]);
  expect([written(), fs.readdirSync(folder)]).toEqual([[], []]);
});

test("after a sleep another opening frame can be ordered, and nothing else", async () => {
  const frame = (id: string, shows: PictureSlot["shows"]): NewOrder => ({
    ...{ id, kind: "picture", place: shows, about: { slot: { sceneNumber: 4, shows } } },
  });
  const work = vi.fn(() => new Promise<{ success: true }>(() => {}));
  const order = () => {
    void keepOrder(studio, frame(newId("order"), "opening frame"), film, work);
    void keepOrder(studio, frame(newId("order"), "location"), film, work);
  };
  order();
  order();
  expect(work).toHaveBeenCalledTimes(2);
  freeOpeningFrames(studio);
  order();
  expect(work).toHaveBeenCalledTimes(3);
});

test("what is made for a film goes along when it is saved elsewhere or renamed, also after a restart", async () => {
  void keepOrder(studio, audition("one"), film, async () => {
    makeRoom(media);
    noteJob(media, job);
    noteInOrder({ folder: path.join(place("Saved As"), "takes") });
    noteInOrder({ progress: { step: 3, status: "active" } });
    return new Promise<typeof tape>(() => {});
  });
  createProjectStructure(studio, place("Saved As"));
  moveOrders(studio, film, place("Saved As"));
  expect(ordersOf(studio)).toEqual([]);

  const later = createTestStudio({ home: studio.folders.home });
  fs.renameSync(place("Saved As"), place("Renamed"));
  later.project.path = place("Renamed");
  expect(ordersOf(later)).toMatchObject([
    {
      ...{ id: "one", film: place("Renamed"), isLate: true },
      folders: [media, path.join(place("Renamed"), "takes")],
    },
  ]);
});

test("what is made for a film stays its own when another one takes its place", async () => {
  const ask = projectHandlers(studio, (from, to) => moveOrders(studio, from, to));
  const ordered = () => ordersOf(studio).map(({ id }) => id);
  await ask["project:openByPath"](film);
  void keepOrder(studio, audition("one"), film, () => new Promise<typeof tape>(() => {}));
  expect(ordered()).toEqual(["one"]);
  studio.desktop.answers.push(film);
  expect(await ask["project:new"]("Harbour")).toMatchObject({ success: true, projectPath: film });
  expect(ordered()).toEqual([]);
  const replaced = fs.readdirSync(studio.folders.films).find((name) => name.includes("(replaced"));
  await ask["project:openByPath"](path.join(studio.folders.films, replaced!));
  expect(ordered()).toEqual(["one"]);
});

test("a picture that was ordered without a film is in reach in the one that is opened next", async () => {
  studio.project.path = null;
  const render: NewOrder = {
    ...{ id: "one", kind: "render", place: "worlds" },
    about: { model: "worlds", imageCount: 1 },
  };
  await keepOrder(studio, render, null, async () => ({ success: true, images: ["/pier.jpg"] }));
  studio.project.path = film;
  expect(ordersOf(studio)).toMatchObject([{ id: "one", film, answer: { images: ["/pier.jpg"] } }]);
});
