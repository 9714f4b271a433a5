import { expect, test } from "vitest";
import {
  cuesIn,
  dialogueCue,
  dividedCue,
  estimateDialogueDuration,
  narrationCue,
  withoutCues,
} from "./spoken-lines.ts";

test("lines are found again in a prompt, whatever they quote", () => {
  const spoken = dialogueCue("ANNA", 'He said "no" to me.');
  const narrated = narrationCue("That was in spring.");
  expect(spoken).toBe(`[ANNA]: "He said 'no' to me."`);
  const prompt = `She turns. ${spoken} Rain. ${narrated}`;
  expect(cuesIn(prompt)).toEqual([spoken, narrated]);
  expect(withoutCues(prompt).split(/\s+/).join(" ")).toBe("She turns. Rain. ");
});

test("a long line is divided between its sentences, else between its words", () => {
  const cue = dialogueCue(
    "ANNA",
    "One two three. Four five, six seven eight nine ten eleven twelve thirteen fourteen.",
  );
  const divided = dividedCue(cue, 60);
  expect(divided).toEqual([
    '[ANNA]: "One two three."',
    '[ANNA]: "Four five, six seven eight nine ten eleven twelve"',
    '[ANNA]: "thirteen fourteen."',
  ]);
  expect(dividedCue(cue, 200)).toEqual([cue]);
  const endless = "あ".repeat(120);
  expect(dividedCue(dialogueCue("ANNA", endless), 60).join("").match(/あ/g)).toHaveLength(120);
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
