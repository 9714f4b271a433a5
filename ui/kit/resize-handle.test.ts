import { expect, test } from "vitest";
import { type PanelSide, type SizeRange, sizeAfterMove } from "./resize-handle.tsx";

test("a panel grows away from its side of the window, within its range", () => {
  const range: SizeRange = [200, 400];
  const moves: [PanelSide, number, number, number, number][] = [
    ["left", 280, 30, 99, 310],
    ["right", 280, 30, 99, 250],
    ["bottom", 280, 99, -40, 320],
    ["left", 280, 500, 0, 400],
    ["right", 280, 500, 0, 200],
    // Dragged to 420 in a mode that allows it: the next drag starts from there.
    ["left", 420, -10, 0, 400],
    ["left", 420, -30, 0, 390],
  ];
  for (const [side, size, x, y, expected] of moves) {
    expect(sizeAfterMove(side, size, range, x, y), `${side} panel of ${size} moved by ${x}, ${y}`).toBe(
      expected,
    );
  }
});
