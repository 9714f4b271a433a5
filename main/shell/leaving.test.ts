import { expect, test, vi } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { mayLeaveWindow } from "./leaving.ts";

test("a slow disk is no reason to ask when all of the film is on it in the end", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const studio = createTestStudio();
  const [window] = studio.desktop.openWindows;
  // The answer to the last save is still on its way.
  window!.call = () => new Promise(() => {});
  studio.project.path = "/films/Film.qvtr";
  expect(await mayLeaveWindow(studio, window!, "close")).toBe(true);
  expect(studio.desktop.dialogs).toEqual([]);

  studio.project.hasUnsavedChanges = true;
  expect(await mayLeaveWindow(studio, window!, "close")).toBe(false);
  expect(studio.desktop.dialogs).toMatchObject([{ message: "Your latest changes could not be saved." }]);
});
