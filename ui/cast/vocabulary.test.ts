/*
 * Guards the vocabulary's rule that a chip's text alone tells its kind, and the colours that
 * follow from it.
 */
import { expect, test } from "vitest";
import * as words from "./vocabulary.ts";

test("no chip has two kinds", () => {
  const chips = [
    ...words.allActingInfluences,
    ...words.actingMethods,
    ...words.bodyBuilds,
    ...words.heightOptions,
    ...words.accentOptions,
    ...words.voiceQualities,
    ...words.allDistinguishingFeatures,
    ...words.archetypes,
  ];
  // One number per list, in the order above, 155 in all: whoever adds a word raises its list's
  // number.
  expect(chips).toHaveLength(32 + 12 + 10 + 5 + 21 + 10 + 50 + 15);
  expect(new Set(chips).size).toBe(chips.length);
  expect(words.chipColor("Bald")).toBe("#F472B6");
  expect(words.chipColor("Somebody else")).toBe("#94A3B8");
});
