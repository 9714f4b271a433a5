import fs from "node:fs";
import path from "node:path";
import { afterAll, beforeEach, expect, test } from "vitest";
import { googleModels } from "../../common/google-models.ts";
import type { TestStudio } from "../../test/fake-desktop.ts";
import { openFilmStudio } from "../../test/film-studio.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { stillsHandlers } from "./handlers.ts";
import { getStyleBible, readLookCache, readProductionLook, writeLookCache } from "./style-bible.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let film: string;

beforeEach(async () => {
  ({ studio, film } = await openFilmStudio(sandbox));
});

const noir = { prose: "Film noir", styleMode: "live-action", slug: "film-noir" };
const asked = async () => (await sandbox.requests("google/")).length;

test("a look is written out once, and again when anything about it changes", async () => {
  const reference = path.join(film, "styles/styleRef1.png");
  writeLookCache(film, { style_ref1_path: reference, genre: "Crime", own: 1 } as object);
  const before = await asked();
  const first = await getStyleBible(studio, film, noir);
  expect(first.bible.length).toBeGreaterThan(120);
  expect(first.hash).toMatch(/^[0-9a-f]{32}$/);
  expect(await getStyleBible(studio, film, noir)).toEqual(first);
  expect(await asked()).toBe(before + 1);
  expect(readLookCache(studio, film)).toEqual({
    ...{ style_ref1_path: reference, genre: "Crime", own: 1, active_style: "film-noir" },
    ...{ style_prose: "Film noir", bible_inputs_hash: first.hash, expanded_description: first.bible },
  });

  // The film was copied to another computer.
  const elsewhere = "/Users/ada/Documents/Quillo Kestrane/Harbour.qvtr/styles/styleRef1.png";
  expect(await getStyleBible(studio, film, { ...noir, refPaths: [elsewhere, ""] })).toEqual(first);
  expect(await asked()).toBe(before + 1);

  const turned = await getStyleBible(studio, film, { ...noir, refPaths: ["/b.png", "/a.png"] });
  expect(turned.hash).not.toBe(first.hash);
  const invalidate = stillsHandlers(studio)["styles:invalidate-style-cache"];
  expect(invalidate()).toEqual({ success: true });
  expect(readLookCache(studio, film)).toEqual({
    ...{ style_ref1_path: reference, genre: "Crime", own: 1, active_style: "film-noir" },
  });
  studio.project.path = null;
  expect(invalidate()).toEqual({ success: false });
});

test("what was written while the bible was being written stays", async () => {
  const bible = getStyleBible(studio, film, noir);
  writeLookCache(film, { active_style: "western", actors_converted: [] });
  await bible;
  expect(readLookCache(studio, film)).toMatchObject({ active_style: "western", actors_converted: [] });
});

test("a bible that says nothing is refused after a second try", async () => {
  const model = `google/v1beta/models/${googleModels.texts[0].name}`;
  const short = "A dark look. ".repeat(8).trim();
  for (const reply of [short, short.repeat(3), short, short]) await sandbox.reply(model, reply);
  expect((await getStyleBible(studio, film, noir)).bible).toBe(short.repeat(3));
  await expect(getStyleBible(studio, film, { ...noir, prose: "Bright" })).rejects.toThrow(
    '[production-look] expandStyleDescription produced no usable visual bible for "Bright" (103 chars after retry) — refusing to degrade to the bare style name.',
  );
});

test("the look is what its record says, without pictures that are gone", () => {
  expect(readProductionLook(studio, film)).toBeNull();
  const [there, gone] = ["there.png", "gone.png"].map((name) => path.join(film, "styles", name));
  fs.mkdirSync(path.dirname(there!));
  fs.writeFileSync(there!, "");
  // The record came with the film from another computer.
  const then = "/Users/ada/Harbour.qvtr/styles/there.png";
  writeLookCache(film, { active_style: "noir", era: null, style_ref1_path: gone, style_ref2_path: then });
  expect(readProductionLook(studio, film)).toEqual({
    styleName: "noir",
    styleDescription: "",
    styleRef2Path: there,
  });
});
