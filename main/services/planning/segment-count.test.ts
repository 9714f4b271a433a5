import { expect, test } from "vitest";
import { deriveSegmentCount } from "./segment-count.ts";

const untimed = "INT. KITCHEN - NIGHT\n[SHOT: Wide]\n[general: Rain]\n  \nOh.\n";
const text = (lines: number) => untimed + "He waits.\n".repeat(lines);
const shots = [1, 2, 3].map((blockIndex) => ({ text: "Wide", blockIndex }));

test.each([
  ["the script's shots, whatever else is set", { scriptShots: shots, maxChunks: 2 }, 3],
  ["the shot list", { shotDescriptions: ["a", "b", "c"] }, 3],
  ["the shot list within the scene's length", { shotDescriptions: ["a", "b", "c"], maxChunks: 2 }, 2],
  ["the scene's length", { maxChunks: 5 }, 5],
  ["8 lines", { sceneText: text(8) }, 1],
  ["9 lines", { sceneText: text(9) }, 2],
  ["45 lines", { sceneText: text(45) }, 3],
  ["46 lines", { sceneText: text(46) }, 4],
])("the number of segments follows %s", (_, input, count) => {
  expect(deriveSegmentCount({ sceneText: "", ...input })).toBe(count);
});
