import { expect, test } from "vitest";
import { addsToChoice, isRightClickOfMac } from "./clicks.ts";

test("a click with Control adds to what is chosen, but on a Mac it is a right click, and Command adds", () => {
  const control = { ctrlKey: true, metaKey: false };
  const command = { ctrlKey: false, metaKey: true };
  expect([addsToChoice(control, false), isRightClickOfMac(control, false)]).toEqual([true, false]);
  expect([addsToChoice(control, true), isRightClickOfMac(control, true)]).toEqual([false, true]);
  expect([addsToChoice(command, true), isRightClickOfMac(command, true)]).toEqual([true, false]);
});
