import { expect, test } from "vitest";
import type { MenuItemData } from "../../common/chrome.ts";
import { itemForPress, menuLines } from "./menu-lines.ts";

const menu: MenuItemData[] = [
  {
    label: "Quillo Zurere",
    submenu: [
      { role: "about" },
      { type: "separator" },
      { role: "services" },
      { type: "separator" },
      { role: "hide" },
      { type: "separator" },
      { role: "quit" },
    ],
  },
  {
    label: "Edit",
    submenu: [
      { label: "Undo", role: "undo", accelerator: "CmdOrCtrl+Z" },
      { id: "off", label: "Save", accelerator: "CmdOrCtrl+S", enabled: false },
      { id: "save", label: "Save All", accelerator: "CmdOrCtrl+S" },
    ],
  },
];

test("commands of a Mac's own menu bar leave no doubled lines behind", () => {
  const [program] = menuLines(menu, "Quillo Zurere", () => {});
  const lines = program === "separator" ? undefined : program?.lines;
  const labels = lines?.map((line) => (typeof line === "object" && "label" in line ? line.label : line));
  expect(labels).toEqual(["About Quillo Zurere", "separator", "Quit Quillo Zurere"]);
});

test("keys find their line, except those of editing and of lines that are off", () => {
  const ctrl = (key: string) => ({
    key,
    code: `Key${key.toUpperCase()}`,
    ctrlKey: true,
    metaKey: false,
    altKey: false,
    shiftKey: false,
  });
  expect(itemForPress(menu, ctrl("s"))?.id).toBe("save");
  expect(itemForPress(menu, ctrl("q"))?.role).toBe("quit");
  expect(itemForPress(menu, ctrl("z"))).toBeUndefined();
});
