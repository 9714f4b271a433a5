import { expect, test } from "vitest";
import { pictureNotes, type SceneFrames, segmentPictures } from "./segment-pictures.ts";

const nora = { file: "nora", label: "NORA" };
const pier = { file: "pier", label: "Location" };
const pool = { cast: [nora], place: [pier], all: [nora, { file: "look", label: "Look" }, pier] };
const storyboard = ["one", "two"];
const blank: SceneFrames = { openingFrame: null, storyboard: [], isExact: true, pool };

test.each<[string, Partial<SceneFrames>, number, string | null, string[]]>([
  [
    "ends exactly where the next one begins",
    { storyboard, openingFrame: "opening" },
    0,
    null,
    ["one", "two"],
  ],
  ["only heads for the next frame", { storyboard, isExact: false }, 0, null, ["one", "two", "nora", "pier"]],
  ["begins exactly with the opening frame", { openingFrame: "opening" }, 0, null, ["opening"]],
  ["goes on where the last one ended", { openingFrame: "opening" }, 1, "end", ["end", "nora", "pier"]],
  ["goes on from the storyboard when the end is lost", { storyboard }, 1, null, ["two"]],
  ["has nothing but the pool", {}, 0, null, ["nora", "look", "pier"]],
  ["has nothing at all", { pool: null }, 0, null, []],
])("a segment %s", (_, frames, n, lastFrame, files) => {
  const { first, last, references } = segmentPictures({ ...blank, ...frames }, n, lastFrame);
  expect([first, last, ...references].flatMap((picture) => picture?.file ?? [])).toEqual(files);
});

test("the model is told of each picture that it gets, by its number", () => {
  const notes = (frames: Partial<SceneFrames>, n = 0, lastFrame: string | null = null) =>
    pictureNotes(segmentPictures({ ...blank, ...frames }, n, lastFrame)).match(/@Image\d+ — \S+/g);
  expect(notes({}, 1, "end")).toEqual(["@Image1 — Last", "@Image2 — NORA", "@Image3 — Location"]);
  expect(notes({ storyboard })).toEqual(["@Image1 — Storyboard", "@Image2 — Storyboard"]);
  expect(notes({ openingFrame: "opening" })).toBe(null);
});
