import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";

test("what the window remembers is on the disk at once, the damaged file's successor too", async () => {
  const studio = createTestStudio();
  const file = path.join(studio.folders.data, "remembered.json");
  const start = () => {
    vi.resetModules();
    return import("./remembered-texts.ts");
  };
  const { rememberTexts } = await start();
  const [room, draft] = [
    { text: "cast", version: 1 },
    { text: null, version: 7 },
  ];
  rememberTexts(studio, { room });
  rememberTexts(studio, { draft });
  expect((await start()).rememberedTexts(studio)).toEqual({ room, draft });

  expect(fs.statSync(file).mode & 0o077).toBe(0);
  fs.writeFileSync(file, "{ half");
  const next = await start();
  expect(next.rememberedTexts(studio)).toEqual({});
  next.rememberTexts(studio, { draft });
  expect((await start()).rememberedTexts(studio)).toEqual({ draft });
});
