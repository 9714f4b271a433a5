import fs from "node:fs";
import path from "node:path";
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

test("damaged preferences are set aside, and new ones begin", () => {
  const studio = createTestStudio();
  mergePreferences(studio, {});
  fs.writeFileSync(prefsFilePath(studio), "{ half");
  expect(readLastProjectPath(studio)).toBeNull();
  rememberRecentProject(studio, "A");
  expect(readRecentProjects(studio)).toEqual(["A"]);
  const aside = fs.readdirSync(studio.folders.data).find((name) => name.includes(".corrupt-"));
  expect(fs.readFileSync(path.join(studio.folders.data, aside!), "utf8")).toBe("{ half");
});
