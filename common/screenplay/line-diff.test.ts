import { describe, expect, test } from "vitest";
import { diffScriptLines, lineSimilarity } from "./line-diff.ts";
import { classifyScriptLines, normalizeCueSpacing } from "./line-kinds.ts";

test("lines are alike by their words, seen from the first", () => {
  expect(lineSimilarity("Nora waits alone", "nora waits alone outside")).toBeCloseTo(6 / 7);
  expect(lineSimilarity("a a a", "a")).toBe(1.5);
  expect(lineSimilarity("", " ")).toBe(1);
  expect(lineSimilarity("", "x")).toBe(0);
});

describe("a rewrite", () => {
  const written = (before: string[], after: string[]) =>
    diffScriptLines(before, after).map(
      ({ kind, line }) => `${{ equal: " ", insert: "+", delete: "-" }[kind]}${line}`,
    );

  test("keeps what was only reworded, and a replaced line stands after the one it replaces", () => {
    expect(
      written(
        ["INT. KITCHEN - NIGHT", "", "Nora waits alone.", "Rain."],
        ["INT. KITCHEN - NIGHT", "", "Nora waits alone. Steam", "Water streams down the black window."],
      ),
    ).toEqual([
      " INT. KITCHEN - NIGHT",
      " ",
      " Nora waits alone. Steam",
      "-Rain.",
      "+Water streams down the black window.",
    ]);
    expect(written(["a b"], ["a b"])).toEqual([" a b"]);
    expect(written([], ["new"])).toEqual(["+new"]);
  });
});

test.each([
  ["NORA\n(quietly)\nYou came.", ["character", "parenthetical", "dialogue"]],
  ["NORA\n\nYou came.", ["action", "blank", "action"]],
  ["WIDE ON THE PIER\nWaves.", ["action", "action"]],
  ["int. kitchen - night\nCUT TO:\nBACK TO:", ["scene_heading", "transition", "transition"]],
  ["АННА\nЯ здесь.", ["character", "dialogue"]],
  ["GROßVATER\nHier.", ["character", "dialogue"]],
  ["Intéressé, il sourit.\nExténuée, elle dort.", ["action", "action"]],
])("%j is read as it stands", (text, kinds) => {
  expect(classifyScriptLines(text)).toEqual(kinds);
});

test("headings and lonely shots get the blank lines that a reader needs", () => {
  expect(normalizeCueSpacing("NORA\nGo.\nEXT. PIER - DAY\n\nWIDE ON THE PIER\nWaves.")).toBe(
    "NORA\nGo.\n\nEXT. PIER - DAY\n\nWIDE ON THE PIER\n\nWaves.",
  );
});
