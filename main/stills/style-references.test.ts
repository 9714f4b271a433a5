import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { noProjectOpen } from "../handlers.ts";
import { createProjectStructure } from "../storage/project-writer.ts";
import { writeLookCache } from "./style-bible.ts";
import { styleReferenceHandlers } from "./style-references.ts";

let studio: TestStudio;
let ask: ReturnType<typeof styleReferenceHandlers>;
let film: string;

beforeEach(() => {
  studio = createTestStudio();
  ask = styleReferenceHandlers(studio);
  film = path.join(studio.folders.films, "Harbour.qvtr");
  createProjectStructure(studio, film);
});

function put(name: string): string {
  const file = path.join(studio.folders.home, name);
  fs.writeFileSync(file, name);
  return file;
}
const slot = (name: string) => path.join(film, "styles", name);
const read = (name: string) => fs.readFileSync(slot(name), "utf8");

test("without a film nothing is asked, and nothing is written into a folder that is none", async () => {
  const none = noProjectOpen;
  expect(await ask["styles:pick-reference-image"]({ slot: 1 })).toEqual(none);
  expect(await ask["styles:pick-reference-images"](undefined)).toEqual(none);
  expect(studio.desktop.dialogs).toEqual([]);
  const { home } = studio.folders;
  const elsewhere = { slot: 1, srcPath: put("mood.png"), projectPath: home };
  expect(await ask["styles:save-reference-image"](elsewhere)).toMatchObject({ success: false });
  expect(fs.existsSync(path.join(home, "styles"))).toBe(false);
});

test("a picture is kept in its slot, whatever else lies there under another ending", async () => {
  studio.project.path = film;
  studio.desktop.answers.push(put("mood.png"));
  const first = await ask["styles:pick-reference-image"]({ slot: 2 });
  expect(first).toEqual({ success: true, filePath: slot("styleRef2.png") });
  const save = (slot: number, srcPath: string) => ask["styles:save-reference-image"]({ slot, srcPath });
  expect(await save(2, put("frame.jpeg"))).toEqual({ success: true, filePath: slot("styleRef2.jpeg") });
  expect(await save(3, put("bare"))).toEqual({ success: true, filePath: slot("styleRef3.jpg") });
  expect(await save(5, put("mood.png"))).toMatchObject({ success: false });
  expect(await save(1, "/gone.png")).toMatchObject({ success: false });
  expect(await ask["styles:pick-reference-image"]({ slot: 1 })).toEqual({ success: false, canceled: true });
  expect(fs.readdirSync(path.join(film, "styles"))).toEqual([
    "styleRef2.jpeg",
    "styleRef2.png",
    "styleRef3.jpg",
  ]);
});

test("four pictures fill the slots in their order, also when they come from the slots", async () => {
  const projectPath = film;
  studio.desktop.answers.push(["a.png", "b.png", "c.png", "d.png", "e.png"].map(put));
  const kept = await ask["styles:pick-reference-images"]({ projectPath });
  expect(kept).toMatchObject({ saved: [{ slot: 1 }, { slot: 2 }, { slot: 3 }, { slot: 4 }] });
  studio.desktop.answers.push([slot("styleRef2.png"), slot("styleRef1.png")]);
  await ask["styles:pick-reference-images"]({ projectPath });
  expect([read("styleRef1.png"), read("styleRef2.png")]).toEqual(["b.png", "a.png"]);
});

test("another picture under the same name gives the film newly written words for its look", async () => {
  const srcPath = put("mood.png");
  const save = () => ask["styles:save-reference-image"]({ slot: 1, srcPath, projectPath: film });
  await save();
  const bible = { expanded_description: "x".repeat(200), style_ref1_path: slot("styleRef1.png") };
  writeLookCache(film, bible);
  await save();
  const cache = () => JSON.parse(fs.readFileSync(`${film}/production-look-cache/current-style.json`, "utf8"));
  expect(cache()).toEqual(bible);
  fs.writeFileSync(srcPath, "another mood");
  await save();
  expect(cache()).toEqual({ style_ref1_path: slot("styleRef1.png") });
});
