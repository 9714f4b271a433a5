import { expect, test } from "vitest";
import { nothingChosen, pressed } from "./selection.ts";

const order = ["a", "b", "c", "d", "e"];

/** Presses written like "ctrl+b". */
test.each([
  ["a", "", "a"],
  ["b shift+d", "bcd", "b"],
  // From the same take again, in the other direction.
  ["c shift+e shift+a", "abc", "c"],
  ["ctrl+a ctrl+c ctrl+a", "c", "a"],
  ["ctrl+a ctrl+c d", "", "d"],
  ["shift+c", "", "c"],
  ["gone shift+c", "", "gone"],
])("%s chooses “%s”", (presses, chosen, anchor) => {
  const after = presses.split(" ").reduce((before, press) => {
    const [id = "", key] = press.split("+").reverse();
    return pressed(before, id, { isAdding: key === "ctrl", isReaching: key === "shift" }, order);
  }, nothingChosen);
  expect([[...after.ids].sort().join(""), after.anchor]).toEqual([chosen, anchor]);
});
