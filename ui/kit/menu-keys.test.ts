import { expect, test } from "vitest";
import { lineAfterKey, lineByTyping } from "./menu-keys.ts";

test("arrow keys go round and round a menu", () => {
  const moves: [string, number, number | undefined][] = [
    ["ArrowDown", -1, 0],
    ["ArrowDown", 2, 0],
    ["ArrowUp", -1, 2],
    ["ArrowUp", 0, 2],
    ["Home", 1, 0],
    ["End", 1, 2],
    ["a", 1, undefined],
  ];
  for (const [key, at, expected] of moves) expect(lineAfterKey(key, at, 3), `${key} at ${at}`).toBe(expected);
  expect(lineAfterKey("ArrowDown", -1, 0)).toBeUndefined();
});

test("typing finds a line by its beginning, past any emoji", () => {
  const labels = ["Save", "Save As...", "🎬 The Basics", "Scene Heading", "Élan"];
  const typed: [string, number, number | undefined][] = [
    ["s", -1, 0],
    ["s", 0, 1],
    ["ss", 1, 3],
    ["s", 3, 0],
    ["sc", 0, 3],
    ["save a", 0, 1],
    ["th", 3, 2],
    ["é", 0, 4],
    ["x", 0, undefined],
  ];
  for (const [text, at, expected] of typed)
    expect(lineByTyping(labels, at, text), `${text} at ${at}`).toBe(expected);
});
