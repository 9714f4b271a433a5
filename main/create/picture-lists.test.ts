import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { pictureListHandlers } from "./picture-lists.ts";

let studio: TestStudio;
let lists: ReturnType<typeof pictureListHandlers>;
let film: string;
let media: string;

beforeEach(() => {
  studio = createTestStudio();
  lists = pictureListHandlers(studio);
  film = path.join(studio.folders.films, "Night Shoot.qvtr");
  media = path.join(studio.folders.films, "Night Shoot");
  studio.project.path = film;
  fs.mkdirSync(film, { recursive: true });
});

function put(file: string, seconds = 1): string {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, "picture");
  fs.utimesSync(file, seconds, seconds);
  return file;
}

test("a section shows the newest twenty of its pictures, those of its items and of older films included", () => {
  const saved = Array.from({ length: 15 }, (_, n) => put(`${media}/Zurere/props/Lamp/saved-${10 + n}.PNG`));
  const older = Array.from({ length: 10 }, (_, n) => put(`${film}/production/renders/props/saved-${n}.jpg`));
  put(`${media}/Zurere/props/Lamp/photo.heic`);
  put(`${media}/Zurere/props/_pins.json`);
  const { images } = lists["render:list-images"]({ section: "props" });
  expect(images.map((image) => image.path).sort()).toEqual([...older, ...saved.slice(5)].sort());
  expect(images.at(-1)!.name).toBe(path.basename(images.at(-1)!.path));

  // The newest stay, however their items are called, and whatever day the film was copied.
  const name = `saved-${Date.now()}-pier.jpg`;
  const saves = [put(`${media}/Zurere/props/${name}`), put(`${media}/Zurere/props/Пирс/${name}`)];
  const listed = (all?: boolean) => lists["render:list-images"]({ section: "props", all }).images;
  expect(listed().map((image) => image.path)).toEqual(expect.arrayContaining(saves));
  expect(listed()).toHaveLength(20);
  const everything = listed(true).map((image) => image.path);
  expect(everything.slice(0, 2).sort()).toEqual(saves.sort());
  expect(everything).toHaveLength(27);

  put(`${media}/Zurere/secret.jpg`);
  expect(lists["render:list-images"]({ section: "../Zurere" })).toEqual({ images: [] });
});

test("renders and captures are listed newest first, eighty of each unless all are asked for", () => {
  const captures = Array.from({ length: 82 }, (_, n) =>
    put(`${media}/Captures/scene-${n % 3}/capture-${n}.jpg`, 100 + n),
  );
  const render = put(`${media}/Renders/render-1.png`);
  const paths = ({ images }: { images: { path: string }[] }) => images.map((image) => image.path);
  expect(paths(lists["renders:list-captures"](undefined))).toEqual(captures.toReversed().slice(0, 80));
  expect(paths(lists["renders:list-captures"]({ all: true }))).toEqual(captures.toReversed());
  expect(paths(lists["renders:list-bin"](undefined))).toEqual([render]);

  studio.project.path = null;
  expect(lists["renders:list-captures"](undefined)).toEqual({ images: [] });
});
