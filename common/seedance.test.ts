import { expect, test } from "vitest";
import { markupDefaults } from "./prices.ts";
import { estimateSeedanceCost, normalizeSeedanceAspect } from "./seedance.ts";

test.each([
  [" 9:16 ", "9:16"],
  ["2.40:1", "21:9"],
  ["1.33:1", "4:3"],
  ["1.78:1", "16:9"],
  ["toString", "16:9"],
  [undefined, "16:9"],
])("an aspect of %s is filmed as %s", (aspect, filmed) => {
  expect(normalizeSeedanceAspect(aspect)).toBe(filmed);
});

test("a take is paid by its pixels and its length", () => {
  expect(estimateSeedanceCost("720p", "16:9", 10, markupDefaults)).toEqual({
    tokens: 216_000,
    falCost: 4.6224,
    userCost: 5.18,
  });
  expect(estimateSeedanceCost("480p", "2.39:1", 30, { ...markupDefaults, seedance: 0 }).userCost).toBe(6.45);
});
