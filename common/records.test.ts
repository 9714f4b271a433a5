import { expect, test } from "vitest";
import { isSame, patched } from "./records.ts";

test("a record stays the same until something in it changes", () => {
  const scene = { heading: "EXT. PIER", cast: new Set(["MARA"]), props: new Map([["letter", 1]]) };
  expect(patched(scene, { heading: "EXT. PIER", cast: new Set(["MARA"]) })).toBe(scene);
  expect(patched(scene, { cast: new Set(["MARA", "JON"]) }).cast.size).toBe(2);
  expect(patched(scene, { props: new Map([["letter", 2]]) }).props.get("letter")).toBe(2);
});

test("a field that went while another came is a change", () => {
  expect(isSame({ place: undefined }, { time: 1 })).toBe(false);
});
