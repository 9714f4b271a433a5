import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { projectMediaFolder, projectMediaRoot } from "./media-folder.ts";

test("a film's media lie under its name, its ending removed in any letter case", () => {
  const studio = createTestStudio();
  const { films } = studio.folders;
  expect(projectMediaRoot(studio.folders, "/Films/Night Shift.qvtr")).toBe(path.join(films, "Night Shift"));
  expect(projectMediaRoot(studio.folders, "/Films/Night.qvtr Shift.QVTR/")).toBe(
    path.join(films, "Night.qvtr Shift"),
  );

  const takes = projectMediaFolder(studio, "Takes", "scene-3");
  expect(takes).toBe(path.join(films, "Unsaved Project/Takes/scene-3"));
  expect(fs.existsSync(takes)).toBe(true);
});
