import { describe, expect, it } from "vitest";
import { scriptBlocks } from "./blocks.ts";
import type { ScreenplayDocument } from "./document.ts";
import { elementsToDocument } from "./elements.ts";
import {
  inScriptOrder,
  type KnownScenes,
  sceneTitle,
  shownNumber,
  withAllNumbers,
  withNumbersAsRead,
} from "./scene-numbers.ts";

/** "2 INT. BAR" is a heading with a number, "- INT. BAR" one that has none yet. */
function script(...headings: string[]): ScreenplayDocument {
  return {
    type: "doc",
    content: headings.map((heading) => {
      const [, scene, text = ""] = heading.match(/^(\S+) (.*)$/)!;
      const attrs = { sceneNumber: null, scene: Number(scene) || null };
      return { type: "scene_heading", attrs, content: [{ type: "text", text }] };
    }),
  };
}

const numbersOf = (screenplay: ScreenplayDocument) =>
  scriptBlocks(screenplay).map(({ sceneNumber }) => sceneNumber);

it("names and sorts scenes by their place in the script", () => {
  const scenes = [
    { number: 4, heading: "int. Train" },
    { number: 1, heading: "" },
  ];
  expect([4, 1, 2, 0, -2].map((number) => shownNumber(scenes, number))).toEqual([1, 2, null, null, null]);
  expect([2, 1, 9, 4, 0, -2].sort(inScriptOrder(scenes))).toEqual([-2, 0, 4, 1, 2, 9]);
  expect(sceneTitle(scenes, 4, "Scene 4")).toBe("Scene 1 — INT. TRAIN");
  expect(sceneTitle(scenes, 1)).toBe("Scene 2");
  expect(sceneTitle(scenes, -2, "PICKUP SHOT")).toBe("Pickup Shots");
  expect(sceneTitle(scenes, 2, "ext. quay")).toBe("EXT. QUAY");
  expect(sceneTitle(scenes, 2, "Scene 2")).toBe("Removed scene");
});

describe("a script", () => {
  it("is read by the numbers in its headings, and an older one from 1", () => {
    expect(numbersOf(script("4 TRAIN", "1 KITCHEN", "- BARN", "1 half of it"))).toEqual([4, 1, 0, 0]);
    const older = elementsToDocument([
      { type: "action", text: "Black." },
      { type: "scene-heading", text: "KITCHEN", sceneNumber: "12A" },
      { type: "scene-heading", text: "BARN" },
    ]);
    expect(numbersOf(older)).toEqual([0, 1, 2]);
    const kept = withNumbersAsRead(older);
    expect(kept.content.map((block) => block.attrs)).toEqual([
      undefined,
      { sceneNumber: "12A", scene: 1 },
      { sceneNumber: null, scene: 2 },
    ]);
    expect(withNumbersAsRead(kept)).toBe(kept);
  });

  const known: KnownScenes = {
    scenes: [
      { number: 1, heading: "INT. KITCHEN" },
      { number: 5, heading: "EXT. QUAY" },
      { number: 2, heading: "INT. JO'S BARN" },
      { number: 3, heading: "Ext.  Quay" },
      // Also known from before an older script was brought back.
      { number: 5, heading: "EXT. QUAY" },
    ],
    used: [7, 0, -2],
  };
  it.each([
    ["a new scene gets a number that nothing knows", ["1 INT. KITCHEN", "- INT. TRAIN"], [1, 8]],
    ["headings whose words are known are those scenes, the last ones to go first", ["- ext. quay"], [5]],
    ["and in their order", ["- EXT. QUAY", "- INT. JO’S BARN", "- EXT. QUAY", "- EXT. QUAY"], [5, 2, 3, 8]],
    ["a scene in the script shares its number with no copy", ["- EXT. QUAY", "5 EXT. QUAY"], [3, 5]],
    ["both halves of a heading are scenes", ["1 INT. KIT", "1 CHEN"], [1, 8]],
    ["a heading without words waits for them", ["1 INT. KITCHEN", "- ", "- EXT. QUAY"], [1, 0, 5]],
  ])("%s", (_, headings, numbers) => {
    expect(numbersOf(withAllNumbers(script(...headings), known))).toEqual(numbers);
  });

  it("from elsewhere has no numbers of its own", () => {
    const imported = elementsToDocument([
      { type: "scene-heading", text: "INT. TRAIN", sceneNumber: 1 },
      { type: "scene-heading", text: "INT. KITCHEN", sceneNumber: 2 },
    ]);
    expect(numbersOf(withAllNumbers(imported, known))).toEqual([8, 1]);
  });
});
