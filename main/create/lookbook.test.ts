import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { lookbookHandlers } from "./lookbook.ts";
import { pictureListHandlers } from "./picture-lists.ts";

test("a saved picture lies loose in its section, and the first one stays where it was", async () => {
  vi.spyOn(console, "log").mockReturnValue();
  const studio = createTestStudio();
  const { "render:save-image": save } = lookbookHandlers(studio);
  const srcPath = path.join(studio.folders.home, "render-1.jpg");
  const picture = { srcPath, section: "props" };
  expect(await save(picture, studio.page())).toEqual({ success: false, error: "No project open" });
  studio.project.path = path.join(studio.folders.films, "Harbour.qvtr");
  expect(await save(picture, studio.page())).toEqual({ success: false, error: "Source file not found" });

  fs.writeFileSync(srcPath, "lamp");
  const saved = [await save(picture, studio.page()), await save(picture, studio.page())].map(
    (answer) => answer.success && answer.savedPath,
  );
  const { images } = pictureListHandlers(studio)["render:list-images"]({ section: "props" });
  expect(images.map(({ path }) => path).sort()).toEqual(saved);
  expect(images[0]!.name).toMatch(/^saved-\d+-render-1\.jpg$/);
  expect(fs.readFileSync(srcPath, "utf8")).toBe("lamp");
});
