import { expect, test } from "vitest";
import type { CharacterRecord, LocationRecord } from "../../common/production.ts";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import type { BlockType } from "../../common/screenplay/document.ts";
import { filterCharactersToScript, filterLocationsToScript } from "./script-filters.ts";

const script = (...lines: [BlockType, string][]) =>
  scriptBlocks({
    type: "doc",
    content: lines.map(([type, text]) => ({ type, content: [{ type: "text", text }] })),
  });
const people = (...characters: Partial<CharacterRecord>[]) =>
  characters.map((character) => ({ scenes: [1, 2], ...character })) as CharacterRecord[];
const places = (...locations: Partial<LocationRecord>[]) => locations as LocationRecord[];
const names = (records: { name: string }[]) => records.map(({ name }) => name);

const bridge = script(
  ["scene_heading", "1. EXT. DRIVE-IN - NIGHT"],
  ["character", "Q (V.O.)"],
  ["dialogue", "Run."],
);

test("who no longer speaks leaves the film, unless the writer gave them anything", () => {
  const cast = people(
    { name: "q" },
    { name: "EXTRA" },
    { name: "GHOST", source: "manual" },
    { name: "CUT", description: "A limp." },
    { name: "WORN", sceneWardrobes: [{ id: "coat" }] },
  );
  const kept = filterCharactersToScript(cast, bridge);
  expect(names(kept)).toEqual(["q", "GHOST", "CUT", "WORN"]);
  expect(kept[0]?.scenes).toEqual([1]);
  expect(filterCharactersToScript(cast, script(["action", "Silence."]))).toBe(cast);
});

test("a place that no heading names leaves the film, unless the writer gave it anything", () => {
  const film = places(
    { name: "Drive-In" },
    { name: "DRIVE" },
    { name: "PIER", referenceImages: ["/pier.png"] },
  );
  expect(names(filterLocationsToScript(film, bridge))).toEqual(["Drive-In", "PIER"]);
  expect(filterLocationsToScript(film, script(["action", "Nowhere."]))).toBe(film);
});
