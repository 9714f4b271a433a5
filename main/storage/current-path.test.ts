import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { currentPath, withCurrentPaths } from "./current-path.ts";

test("a file is found where it lies now, by the end of its path", () => {
  const { folders } = createTestStudio();
  const film = path.join(folders.home, "usb stick", "Night Shoot.qvtr");
  const place = (...parts: string[]) => {
    const file = path.join(...parts);
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, "");
    return file;
  };
  const imported = place(film, "takes/imports/a.mp4");
  const take = place(folders.films, "Night Shoot/Takes/scene-1/take.mp4");
  const other = place(folders.films, "Other/Takes/scene-1/take.mp4");
  fs.writeFileSync(other, "another one");
  const besideFilm = place(folders.home, "usb stick/Night Shoot/Takes/scene-2/take.mp4");
  const photo = place(folders.films, "images/$& photo.jpg");
  const elsewhere = place(folders.home, "pictures/images/$& photo.jpg");
  fs.writeFileSync(elsewhere, "another one");
  const before = "/Users/ann/Documents/Quillo Kestrane";

  const found: [stored: string, present: string][] = [
    [`${before}/Night Shoot.qvtr/takes/imports/a.mp4`, imported],
    [`${before}/Night Shoot/Takes/scene-1/take.mp4`, take],
    [`${before}/Night Shoot/Takes/scene-2/take.mp4`, besideFilm],
    [`${before}/Other/Takes/scene-1/take.mp4`, other],
    [`local://${before}/images/$& photo.jpg?t=4`, `local://${photo}?t=4`],
    // One name alone says too little.
    ["/a.mp4", "/a.mp4"],
    [`${before}/Night Shoot/Takes/scene-1/gone.mp4`, `${before}/Night Shoot/Takes/scene-1/gone.mp4`],
    [other, other],
    // The film and its media were copied from those of another name.
    [place(folders.films, "First/Takes/scene-1/take.mp4"), take],
    [place(folders.films, "First.qvtr/takes/imports/a.mp4"), imported],
    // On a computer with the same user name, and no file there.
    [path.join(folders.films, "Night Shoot/Takes/scene-2/take.mp4"), besideFilm],
    // A note is no path.
    [`/${"quickly ".repeat(100)}`, `/${"quickly ".repeat(100)}`],
    // The old place is still there, on another disk.
    [place(folders.home, "old/Night Shoot/Takes/scene-1/take.mp4"), take],
    [elsewhere, elsewhere],
  ];
  for (const [stored, present] of found) expect(currentPath(folders, film, stored)).toBe(present);

  const records = {
    takes: found.map(([filePath]) => ({ filePath })),
    still: { notes: "/a note", seconds: 3 },
  };
  const now = withCurrentPaths(folders, film, records);
  expect(now.takes.map(({ filePath }) => filePath)).toEqual(found.map(([, present]) => present));
  expect(now.still).toBe(records.still);
  expect(withCurrentPaths(folders, film, now)).toBe(now);
});
