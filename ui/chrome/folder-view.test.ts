import { expect, test } from "vitest";
import type { FileFilter, FolderEntry } from "../../common/chrome.ts";
import { isPackage, nothingSelected, savedName, select, sorted } from "./folder-view.ts";

const films: FileFilter[] = [{ name: "Film", extensions: ["qvtr"] }];
const entry = (name: string, kind: FolderEntry["kind"] = "file", size = 0, modified = 0): FolderEntry => ({
  name,
  kind,
  size,
  modified,
});

test("a folder with the extension asked for is one item, and stands before those to walk through", () => {
  const entries = [
    entry("take 10.mp4"),
    entry("Take 2.mp4"),
    entry("Noir.QVTR", "folder"),
    entry("zoo", "folder"),
  ];
  const isFolder = (item: FolderEntry) => item.kind === "folder" && !isPackage(item, films);
  const order = (descending: boolean) =>
    sorted(entries, { by: "name", descending }, isFolder).map((item) => item.name);
  expect(order(false)).toEqual(["Noir.QVTR", "zoo", "Take 2.mp4", "take 10.mp4"]);
  expect(order(true)).toEqual(["Noir.QVTR", "zoo", "take 10.mp4", "Take 2.mp4"]);
  expect(isPackage(entry("notes", "folder"), [{ name: "All", extensions: ["*"] }])).toBe(false);
});

test("a saved file gets the extension asked for", () => {
  const cases: [string, FileFilter | undefined, string, string][] = [
    ["Night Shoot", films[0], "", "Night Shoot.qvtr"],
    ["Night Shoot.QVTR", films[0], "", "Night Shoot.QVTR"],
    ["Vol. 2", undefined, "Untitled.qvtr", "Vol. 2.qvtr"],
    ["notes", undefined, "Untitled", "notes"],
    ["cut.mov", { name: "Video", extensions: ["mp4", "mov"] }, "cut.mp4", "cut.mov"],
    ["  ", films[0], "a.qvtr", ""],
  ];
  for (const [typed, filter, proposed, expected] of cases) {
    expect(savedName(typed, filter, proposed), typed).toBe(expected);
  }
});

test("rows are chosen alone, beside others and in ranges", () => {
  const rows = ["a", "b", "c", "d"].map((name) => entry(name));
  const names = (selection: typeof nothingSelected) => [...selection.names].join("");
  const b = select(nothingSelected, rows, 1);
  const range = select(b, rows, 3, "range");
  expect(names(range)).toBe("bcd");
  expect(names(select(range, rows, 0, "range"))).toBe("ab");
  expect(names(select(range, rows, 2, "beside"))).toBe("bd");
  expect(names(select(range, rows, 0))).toBe("a");
});
