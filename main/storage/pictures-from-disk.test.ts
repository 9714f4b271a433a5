import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { placeFilm } from "../../test/place-film.ts";
import { keepOrder } from "../orders/keep-order.ts";
import { projectHandlers } from "./project-handlers.ts";

/** A film is opened from a stick. */

let studio: TestStudio;
let film: string;
const painted = "Night Shoot/Locations/scene-1/reference-1767225600000.jpg";
const shown = "Night Shoot/Renders/render-1.jpg";
const here = () =>
  [painted, shown].filter((picture) => fs.existsSync(path.join(studio.folders.films, picture)));
const frame = { id: "one", kind: "frame", place: "scene-1", about: {} } as const;
/** What takes begin with: the pictures that are here by then. */
const order = async () => {
  const work = vi.fn(async () => ({ success: true as const, path: here().join() }));
  return { answer: await keepOrder(studio, frame, film, work), isOrdered: work.mock.calls.length > 0 };
};

beforeEach(async () => {
  studio = createTestStudio();
  const { home, films } = studio.folders;
  const stick = path.join(home, "stick");
  film = path.join(stick, "Night Shoot.qvtr");
  await projectHandlers(studio)["project:openByPath"](placeFilm(home, "Night Shoot"));
  fs.renameSync(films, stick);
  for (const picture of [painted, shown]) {
    fs.mkdirSync(path.dirname(path.join(stick, picture)), { recursive: true });
    fs.writeFileSync(path.join(stick, picture), "a pier");
    fs.utimesSync(path.join(stick, picture), 1e9, 1e9);
  }
  await projectHandlers(studio)["project:openByPath"](film);
});

test("its pictures come as soon as something is made from them, and that waits until all are here", async () => {
  expect(here()).toEqual([]);
  const copying = order();
  studio.project.path = "/another film.qvtr";
  expect(await copying).toMatchObject({ answer: { path: [painted, shown].join() } });
  expect(fs.statSync(path.join(studio.folders.films, shown)).mtimeMs).toBe(1e12);
});

test("where there is little room only those come that takes go by, and nothing is paid for again without them", async () => {
  const space = vi.spyOn(fs, "statfsSync");
  const leave = (bytes: number) =>
    space.mockReturnValue({ bsize: 1, blocks: 1e9, bavail: 500 * 1024 * 1024 + bytes } as never);
  leave(5);
  expect(await order()).toMatchObject({
    answer: { error: expect.stringMatching(/\(6 B\).*nothing was ordered. Make some room/) },
    isOrdered: false,
  });
  leave(11);
  expect(await order()).toMatchObject({ answer: { path: painted } });
  space.mockRestore();
});
