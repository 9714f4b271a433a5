import { expect, it } from "vitest";
import type { CharacterRecord, LocationRecord } from "../../../common/production.ts";
import { scriptBlocks } from "../../../common/screenplay/blocks.ts";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { deriveCharacters, derivePlaces } from "./script-people.ts";

const script = (...lines: [ElementType, string][]) =>
  scriptBlocks(elementsToDocument(lines.map(([type, text]) => ({ type, text }))));

const two = script(
  ["scene-heading", "1. INT. BAR - NIGHT"],
  ["character", "Nora"],
  ["scene-heading", "EXT. QUAY - DAWN"],
  ["character", "NORA (V.O.)"],
  ["character", "SAM"],
  ["scene-heading", "LATER"],
);
const person = (id: string, fields: Partial<CharacterRecord>) =>
  ({ id, name: id, scenes: [], sceneWardrobes: [], source: "script", ...fields }) as CharacterRecord;
const place = (id: string, fields: Partial<LocationRecord>) =>
  ({ id, name: id, scenes: [], referenceImages: [], isSet: false, ...fields }) as LocationRecord;

it("brings in who speaks, and lets go only of those who hold nothing of the writer's", () => {
  expect(deriveCharacters(two, [])).toEqual({
    characters: [],
    newCharacters: [
      { name: "NORA", scenes: [1, 2] },
      { name: "SAM", scenes: [2] },
    ],
    gone: [],
  });
  const stored = [
    person("nora", { name: " nora", scenes: [3] }),
    person("sam", { scenes: [2] }),
    person("cut", { scenes: [1] }),
    person("cut but described", { description: "A liar", scenes: [1] }),
    person("Character 3", { source: "manual" }),
  ];
  expect(deriveCharacters(two, stored)).toEqual({
    characters: [{ id: "nora", scenes: [1, 2, 3] }],
    newCharacters: [],
    gone: ["cut"],
  });
});

it("does the same for the places in the headings", () => {
  expect(
    derivePlaces(two, [place("quay", { scenes: [2] }), place("old", {}), place("liked", { mood: "Warm" })]),
  ).toEqual({
    locations: [],
    newLocations: [{ name: "BAR", scenes: [1] }],
    gone: ["old"],
  });
});
