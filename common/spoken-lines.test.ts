import { expect, test } from "vitest";
import { cuesIn, dialogueCue, estimateDialogueDuration, narrationCue, withoutCues } from "./spoken-lines.ts";

test("lines are found again in a prompt, whatever they quote", () => {
  const spoken = dialogueCue("ANNA", 'He said "no" to me.');
  const narrated = narrationCue("That was in spring.");
  expect(spoken).toBe(`[ANNA]: "He said 'no' to me."`);
  const prompt = `She turns. ${spoken} Rain. ${narrated}`;
  expect(cuesIn(prompt)).toEqual([spoken, narrated]);
  expect(withoutCues(prompt).split(/\s+/).join(" ")).toBe("She turns. Rain. ");
});

test.each([
  [0, 0, 8],
  [1, 1, 5],
  [1, 11, 8],
  [10, 20, 15],
])("%i lines of %i words take %i seconds", (lines, words, seconds) => {
  const text = " word".repeat(words);
  expect(estimateDialogueDuration(Array(lines).fill({ text }))).toBe(seconds);
});
