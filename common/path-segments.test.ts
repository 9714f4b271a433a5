import { expect, test } from "vitest";
import { isPathSegment, pathSegment, wholeSceneNumber } from "./path-segments.ts";

test("a name from outside stays one folder name", () => {
  expect(pathSegment("INT./EXT. CAR")).toBe("INT.-EXT. CAR");
  expect(pathSegment("../../secrets")).toBe("..-..-secrets");
  expect(pathSegment("Wait... what?")).toBe("Wait... what?");
  for (const name of [".", ".."]) expect(() => pathSegment(name)).toThrow("cannot be used as a name");
});

test("a file asked for by name is refused when the name leads elsewhere", () => {
  expect(isPathSegment("snapshot_1_script.json")).toBe(true);
  for (const name of ["", ".", "..", "a/b", "..\\b", null, 3]) expect(isPathSegment(name)).toBe(false);
});

test("scenes are whole numbers, pickup shots and imports among them", () => {
  for (const scene of [12, 0, -1, -2]) expect(wholeSceneNumber(scene)).toBe(scene);
  for (const scene of [1.5, Number.NaN, "../3", null, undefined]) {
    expect(() => wholeSceneNumber(scene)).toThrow("is not a scene number");
  }
});
