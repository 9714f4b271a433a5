import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { rememberRecentProject } from "../storage/preferences.ts";
import { installApplicationMenu } from "./application-menu.ts";

test("the recent films follow every change, and a command needs a window in front", () => {
  const studio = createTestStudio();
  const { desktop } = studio;
  const recent = () =>
    desktop.menu.find(({ label }) => label === "File")?.submenu?.find(({ label }) => label === "Open Recent")
      ?.submenu;

  installApplicationMenu(studio);
  expect(recent()).toEqual([{ label: "No Recent Projects", enabled: false }]);

  rememberRecentProject(studio, "/films/Night Shoot.qvtr");
  expect(recent()?.map(({ label }) => label)).toEqual(["Night Shoot"]);
  recent()?.[0]?.click?.();
  desktop.openWindows.length = 0;
  recent()?.[0]?.click?.();
  expect(desktop.pushed).toEqual([{ channel: "menu:openRecentProject", payload: "/films/Night Shoot.qvtr" }]);
});
