import { expect, it } from "vitest";
import { isCharacterKept, isLocationKept } from "./keepers.ts";
import type { CharacterRecord, LocationRecord } from "./production.ts";

it("keeps a character or location for anything the writer put there", () => {
  const nora = {
    id: "c",
    name: "NORA",
    scenes: [1],
    sceneWardrobes: [],
    castActorId: null,
    description: " ",
  };
  expect(isCharacterKept(nora as unknown as CharacterRecord)).toBe(false);
  const worth = [
    { description: "Tired" },
    { age: "40" },
    { gender: "female" },
    { castActorId: "a" },
    { defaultWardrobe: { description: "Coat" } },
    { sceneWardrobes: [{ id: "w" }] },
  ];
  for (const own of worth) expect(isCharacterKept({ ...nora, ...own } as CharacterRecord)).toBe(true);

  const bar = { id: "l", name: "BAR", scenes: [1], referenceImages: [], isSet: false, mood: "" };
  expect(isLocationKept(bar as unknown as LocationRecord)).toBe(false);
  const notes = [
    { description: "Old" },
    { mood: "Blue" },
    { setNotes: "Fog" },
    { referenceImages: ["a.png"] },
    { canonicalRenderPath: "a.png" },
  ];
  for (const own of notes) expect(isLocationKept({ ...bar, ...own } as unknown as LocationRecord)).toBe(true);
});
