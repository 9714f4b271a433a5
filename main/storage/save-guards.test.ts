import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { type Guard, plannedChange, writeChange } from "./document-change.ts";
import { continuityGuard, emptyGuard, screenplayGuard, stylesGuard } from "./save-guards.ts";

let folder: string;
let file: string;
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

beforeEach(() => {
  folder = temporaryFolder(onTestFinished);
  file = path.join(folder, "document.json");
  warn.mockClear();
});

const script = (text: string) => ({
  type: "doc",
  content: [{ type: "action", content: [{ type: "text", text }] }],
});
const save = (value: unknown, guard: Guard) => writeChange(plannedChange(file, value, guard));
const saveContinuity = (continuity: unknown) => save(continuity, continuityGuard);
const characters = emptyGuard("characters.json");

test.each([
  ["no characters over some", characters, [{ id: "a" }], [], "non-empty characters.json with EMPTY data"],
  ["no characters over none", characters, [], [], null],
  ["characters over others", characters, [{ id: "a" }], [{ id: "b" }], null],
  ["a blank page over a script", screenplayGuard, script("Dawn."), script("  "), "TEXTUALLY-EMPTY doc"],
  ["no page over a script", screenplayGuard, script("Dawn."), {}, "TEXTUALLY-EMPTY doc"],
  ["a blank page over a blank page", screenplayGuard, script(""), script(" "), null],
  [
    "a look without a style over one with film stock",
    stylesGuard,
    { filmStock: "Portra 400", aspectRatio: "1.85:1" },
    { filmStock: " ", aspectRatio: "2.39:1" },
    "styles.json (real style on disk)",
  ],
  ["a style over a style", stylesGuard, { lookStyle: "noir" }, { directingStyle: "calm" }, null],
])("%s", (_what, guard, onDisk, incoming, refusal) => {
  fs.writeFileSync(file, JSON.stringify(onDisk));
  expect(save(incoming, guard)).toBe(refusal === null);
  expect(JSON.parse(fs.readFileSync(file, "utf8"))).toEqual(refusal === null ? incoming : onDisk);
  expect(warn.mock.calls.flat()).toEqual(refusal === null ? [] : [expect.stringContaining(refusal)]);
});

test("what the director found out about a scene survives a window that does not know it", () => {
  const stored = {
    locationImagePath: "/pier.png",
    locationDescription: "A pier in fog",
    characterWardrobe: { MARA: "oilskin" },
    openingPresence: { MARA: { presentAtOpen: true, openingAction: "waits" } },
    castLearnedFrom: { sceneHeading: "EXT. PIER", sceneText: "Fog.", characterNames: ["MARA"] },
    openingFrameDescription: { path: "/a.png", text: "fog" },
    characters: { mara: { bodyShotDescription: "tall", bodyShotDescribedPath: "/mara.png" }, jon: {} },
  };
  fs.writeFileSync(file, JSON.stringify({ "scene-1": stored, "scene-2": stored, "scene-3": stored }));

  const saved = saveContinuity({
    "scene-1": {
      locationImagePath: null,
      characterWardrobe: {},
      characters: { mara: { bodyShot: "/b.png" } },
    },
    "scene-2": {
      ...stored,
      ...{ locationDescription: "", locationImagePath: "/quay.png" },
      // From before the last take.
      ...{ characterWardrobe: { MARA: "shawl" }, castLearnedFrom: undefined },
    },
    "scene-4": { locationImagePath: "" },
  });

  expect(saved).toBe(true);
  expect(JSON.parse(fs.readFileSync(file, "utf8"))).toEqual({
    "scene-1": {
      ...stored,
      characters: { mara: { bodyShot: "/b.png", ...stored.characters.mara } },
    },
    "scene-2": { ...stored, locationDescription: "", locationImagePath: "/quay.png" },
    "scene-4": { locationImagePath: "" },
  });
  expect(warn.mock.calls.flat()).toEqual([
    "[save-guard] Preserved on-disk locationImagePath for scene-1 (incoming was null — link-wipe blocked).",
    "[save-guard] Preserved on-disk characterWardrobe for scene-1 (incoming was empty — wardrobe-cache wipe blocked).",
    "[save-guard] Preserved on-disk openingPresence for scene-1 (incoming was empty — presence-cache wipe blocked).",
    "[save-guard] Preserved on-disk locationDescription for scene-1 (field absent from incoming save).",
  ]);
});

test("a location image that the user removed stays removed", () => {
  const stored = { "scene-1": { locationImagePath: "/pier.png" } };
  const clearing = (cleared: string) => ({
    "scene-1": { locationImagePath: null, clearedLocationImagePath: cleared },
  });
  const imageOnDisk = () => JSON.parse(fs.readFileSync(file, "utf8"))["scene-1"].locationImagePath;
  fs.writeFileSync(file, JSON.stringify(stored));

  saveContinuity(clearing("/older.png"));
  expect(imageOnDisk()).toBe("/pier.png");
  saveContinuity(clearing("/pier.png"));
  expect(imageOnDisk()).toBeNull();
});

test.each([{}, 5, ["/pier.png"]])("a scene that has %j in the place of texts can be saved", (odd) => {
  const scene = { locationImagePath: odd, locationDescription: odd, clearedLocationImagePath: odd };
  fs.writeFileSync(file, JSON.stringify({ "scene-1": scene }));
  expect(saveContinuity({ "scene-1": scene })).toBe(true);
  expect(saveContinuity({ "scene-1": { directorNotes: "Fog." } })).toBe(true);
  expect(JSON.parse(fs.readFileSync(file, "utf8"))).toEqual({ "scene-1": { directorNotes: "Fog." } });
});

test("an empty continuity map never replaces a filled one, and a damaged document is set aside", () => {
  fs.writeFileSync(file, '{"scene-1":{"locked":true}}');
  expect(saveContinuity({})).toBe(false);
  expect(warn).toHaveBeenCalledWith(
    "[save-guard] REFUSED to overwrite scene-continuity.json with EMPTY {} — keeping the on-disk version.",
  );

  fs.writeFileSync(file, '{"scene-1":{"loc');
  expect(saveContinuity({})).toBe(true);
  expect(fs.readFileSync(file, "utf8")).toBe("{}");
  const [aside] = fs.readdirSync(folder).filter((name) => name.startsWith("document.json.corrupt-"));
  expect(fs.readFileSync(path.join(folder, aside!), "utf8")).toBe('{"scene-1":{"loc');
});
