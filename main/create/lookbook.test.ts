import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { noProjectOpen } from "../handlers.ts";
import { pinPicture } from "../storage/pictures/scene-bin.ts";
import { lookbookHandlers } from "./lookbook.ts";
import { pictureListHandlers } from "./picture-lists.ts";

test("a saved picture lies loose in its section, however long its name, and the first one stays where it was", async () => {
  const studio = createTestStudio();
  const { "render:save-image": save } = lookbookHandlers(studio);
  const srcPath = path.join(studio.folders.home, "render-1.jpg");
  const picture = { srcPath, section: "props" };
  expect(await save(picture, studio.page())).toEqual(noProjectOpen);
  studio.project.path = path.join(studio.folders.films, "Harbour.qvtr");
  expect(await save(picture, studio.page())).toMatchObject({
    error: "Source file not found",
    kind: "missing file",
  });

  fs.writeFileSync(srcPath, "lamp");
  const saved = [await save(picture, studio.page()), await save(picture, studio.page())].map(
    (answer) => answer.success && answer.savedPath,
  );
  const { images } = pictureListHandlers(studio)["render:list-images"]({ section: "props" });
  expect(images.map(({ path }) => path).sort()).toEqual(saved);
  expect(images[0]!.name).toMatch(/^saved-\d+-render-1\.jpg$/);
  expect(fs.readFileSync(srcPath, "utf8")).toBe("lamp");

  const longName = path.join(path.dirname(srcPath), `${"灯台".repeat(41)}.jpg`);
  fs.copyFileSync(srcPath, longName);
  const copy = await save({ srcPath: longName, section: "props" }, studio.page());
  expect(copy).toMatchObject({ savedPath: expect.stringMatching(/saved-\d+-台(灯台)+\.jpg$/) });
});

test("an item lies in both roots as one, under names of any kind, and folders that hold no pictures are none", async () => {
  const studio = createTestStudio();
  const lookbook = lookbookHandlers(studio);
  const page = studio.page();
  const film = path.join(studio.folders.films, "Harbour.qvtr");
  const older = path.join(film, "production/renders");
  studio.project.path = film;
  const put = (file: string) => {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, "picture");
    return file;
  };
  const earlier = put(path.join(older, "props/HOUSE-GARDEN/gate.png"));
  put(path.join(older, "props/Pinned only/_pins.json"));
  const gun = put(path.join(studio.folders.home, "gun.jpg"));
  const saved = await lookbook["render:save-to-folder"](
    { srcPath: gun, section: "props", folderName: ".38 Special" },
    page,
  );
  await lookbook["render:save-to-folder"](
    { srcPath: gun, section: "props", folderName: "HOUSE/GARDEN" },
    page,
  );
  await lookbook["render:create-folder"]({ section: "custom-vehicles", name: "_init" }, page);

  const names = (section: string) =>
    lookbook["render:list-folders"]({ section })
      .folders.map(({ name }) => name)
      .sort();
  expect(names("props")).toEqual([".38 Special", "HOUSE-GARDEN"]);
  expect(names("")).toEqual(["custom-vehicles", "props"]);
  expect(names("custom-vehicles")).toEqual([]);
  expect(names("../..")).toEqual([]);

  const pictures = (folderName: string) =>
    lookbook["render:list-folder-images"]({ section: "props", folderName }).images.map(({ path }) => path);
  expect(pictures(".38 Special")).toEqual([saved.success && saved.savedPath]);
  expect(pictures("HOUSE/GARDEN").at(-1)).toBe(earlier);

  const remove = (filePath: string) => lookbook["render:delete-from-folder"]({ filePath }, page);
  pinPicture(studio, film, { sceneNumber: 2, category: "storyboards", srcPath: earlier });
  const refused = await lookbook["render:delete-from-folder"](
    { filePath: earlier, unlessPinned: true },
    page,
  );
  expect(refused).toMatchObject({ success: false, isPinned: true });
  expect(fs.existsSync(earlier)).toBe(true);
  expect(await remove(earlier)).toEqual({ success: true });
  expect(await remove(earlier)).toEqual({ success: true });
  expect(await remove(gun)).toMatchObject({ success: false });
  expect(pictures("HOUSE/GARDEN")).toHaveLength(1);
  expect(fs.existsSync(gun)).toBe(true);
});
