import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { filmChanged } from "../studio.ts";

test("the title shows the film and whether it has unsaved changes", () => {
  const studio = createTestStudio();
  studio.onFilmChange();
  filmChanged(studio, { path: "/Films/Night Shoot.qvtr", hasUnsavedChanges: true });
  filmChanged(studio, { path: "/Films/Film.QVTR", hasUnsavedChanges: false });
  expect(studio.desktop.titles).toEqual([
    "Untitled — Quillo Zurere",
    "Night Shoot • — Quillo Zurere",
    "Film.QVTR — Quillo Zurere",
  ]);
});
