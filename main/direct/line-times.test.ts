import { expect, test } from "vitest";
import { timeLines } from "./line-times.ts";

const nora = (seconds: number) => ({ characterName: "NORA", seconds });
const tomas = (seconds: number) => ({ characterName: "TOMAS", seconds });
const shot = (startsAt: number, ...lines: ReturnType<typeof nora>[]) => ({ startsAt, lines });

test.each([
  [
    "in its shot, a moment after the cut",
    [shot(0, nora(2)), shot(5, tomas(2)), shot(9, nora(2))],
    [0.3, 5.3, 9.3],
  ],
  [
    "after the one ahead where that takes longer than its shot",
    [shot(0, nora(6)), shot(5, tomas(2))],
    [0.3, 6.6],
  ],
  [
    "after a pause where the same person goes on",
    [shot(0, nora(1), nora(1)), shot(3, nora(1))],
    [0.3, 2.3, 4.3],
  ],
  [
    "earlier where it would end after the take",
    [shot(0, nora(2)), shot(8, tomas(2)), shot(12, nora(6))],
    [0.3, 6.7, 9],
  ],
  [
    "one right after the other where the take has no room for pauses",
    [shot(0, nora(8)), shot(9, tomas(7))],
    [0, 8],
  ],
])("a line is heard %s", (_, shots, times) => {
  const timed = timeLines(shots, 15);
  expect(timed.map(({ at }) => Math.round(at * 10) / 10)).toEqual(times);
});
