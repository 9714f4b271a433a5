import fs from "node:fs";
import { expect, test, vi } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import {
  mergePreferences,
  onRecentProjectsChanged,
  prefsFilePath,
  readLastProjectPath,
  readPreferences,
  readRecentProjects,
  rememberRecentProject,
} from "./preferences.ts";

test("the five latest films are remembered, the last one first and none twice", () => {
  const studio = createTestStudio();
  const menu = vi.fn();
  onRecentProjectsChanged(menu);
  mergePreferences(studio, { savedCreatePrompts: ["dusk"] });

  for (const film of ["A", "B", "A"]) rememberRecentProject(studio, film);
  expect(readRecentProjects(studio)).toEqual(["A", "B"]);
  expect(menu).toHaveBeenLastCalledWith(["A", "B"]);

  for (const film of ["C", "D", "E", "F"]) rememberRecentProject(studio, film);
  expect(readPreferences(studio)).toEqual({
    savedCreatePrompts: ["dusk"],
    lastProjectPath: "F",
    recentProjects: ["F", "E", "D", "C", "A"],
  });
});

test("preferences that cannot be read are left alone", () => {
  const studio = createTestStudio();
  const menu = vi.fn();
  onRecentProjectsChanged(menu);
  expect(readLastProjectPath(studio)).toBeNull();

  mergePreferences(studio, {});
  fs.writeFileSync(prefsFilePath(studio), "{ half");
  rememberRecentProject(studio, "A");
  expect(() => mergePreferences(studio, { lastProjectPath: "A" })).toThrow();

  expect(fs.readFileSync(prefsFilePath(studio), "utf8")).toBe("{ half");
  expect(menu).not.toHaveBeenCalled();
  expect(readLastProjectPath(studio)).toBeNull();
  expect(readRecentProjects(studio)).toEqual([]);
});
