/*
 * Checks when a save is refused because the window means another film than the open one. Each row
 * gives what the window names, the open path, and whether the save goes through.
 */
import { expect, test } from "vitest";
import { refusalOfOtherFilm } from "./handlers.ts";
import type { Studio } from "./studio.ts";

// A `projectPath` of null names a film without a folder and is refused while another is open; an
// absent `about` names none and passes.
test.each([
  ["the open film", { projectPath: "/films/A.qvtr" }, "/films/A.qvtr", true],
  ["another film", { projectPath: "/films/B.qvtr" }, "/films/A.qvtr", false],
  ["a film without a folder, while one is open", { projectPath: null }, "/films/A.qvtr", false],
  ["any film, while none is open", { projectPath: "/films/A.qvtr" }, null, true],
  ["a film it does not name", undefined, "/films/A.qvtr", true],
])("a save of %s", (_, about, path, isWritten) => {
  const refusal = refusalOfOtherFilm({ project: { path } } as Studio, { about });
  expect(refusal === null).toBe(isWritten);
});
