import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { featureFilm } from "../../test/feature-film.ts";
import { placeFilm } from "../../test/place-film.ts";
import { projectHandlers } from "./project-handlers.ts";

/** A film may come from anybody, in an archive that carries links, and from any disk. */

let studio: TestStudio;
let ask: ReturnType<typeof projectHandlers>;
let film: string;
let profile: string;
const record = featureFilm({ scenes: 1, takes: 1 });

beforeEach(() => {
  studio = createTestStudio();
  ask = projectHandlers(studio);
  film = placeFilm(studio.folders.home, "Sent", record);
  profile = path.join(studio.folders.home, ".profile");
  fs.writeFileSync(profile, "mine");
});

test("a link where a document is about to be written leads nowhere", async () => {
  for (const file of ["script/screenplay.json", "project.json", "takes/takes.json"]) {
    fs.symlinkSync(profile, path.join(film, `${file}.tmp`));
  }
  expect(await ask["project:openByPath"](film)).toMatchObject({ success: true });
  expect(await ask["project:save"]({ ...record, takes: [], screenplay: null }, studio.page())).toMatchObject({
    success: true,
  });
  expect(await ask["project:save"]({ ...featureFilm({ scenes: 2, takes: 2 }) }, studio.page())).toMatchObject(
    {
      success: true,
    },
  );
  expect(fs.readFileSync(profile, "utf8")).toBe("mine");
});

test("a film whose documents are those of another one isn't opened, linked media don't matter", async () => {
  const other = placeFilm(studio.folders.home, "Mine", record);
  fs.symlinkSync(studio.folders.home, path.join(film, "takes/scene-1"));
  expect(await ask["project:openByPath"](film)).toMatchObject({ success: true });

  for (const folder of ["script", "takes", "snapshots", "backups"]) {
    const place = path.join(film, folder);
    fs.rmSync(place, { recursive: true, force: true });
    fs.symlinkSync(path.join(other, folder), place);
    expect(await ask["project:openByPath"](film)).toEqual({
      success: false,
      error: `Its folder “${folder}” is only a link to another place, and saving could overwrite what is there.`,
    });
    fs.rmSync(place);
  }
});

test("a restored backup writes nothing through a link", async () => {
  const backup = path.join(film, "backups/backup_2026-01-01_00-00-00");
  fs.mkdirSync(path.join(backup, "exports"), { recursive: true });
  fs.writeFileSync(path.join(backup, "exports/settings.json"), '"theirs"');
  fs.symlinkSync(studio.folders.home, path.join(film, "exports"));
  fs.writeFileSync(path.join(studio.folders.home, "settings.json"), '"mine"');
  await ask["project:openByPath"](film);
  expect(await ask["project:restoreBackup"](path.basename(backup))).toMatchObject({ success: true });
  expect(fs.readFileSync(path.join(studio.folders.home, "settings.json"), "utf8")).toBe('"mine"');
});

test("what can't be read for a moment is neither damaged nor empty: the save ends and says so", async () => {
  await ask["project:openByPath"](film);
  const files = () =>
    fs.readdirSync(film, { recursive: true }).filter((name) => !/backups|snapshots/.test(String(name)));
  const before = files();
  const manifest = fs.readFileSync(path.join(film, "project.json"), "utf8");
  // As with a touch by another program: what is remembered no longer counts.
  for (const name of before) fs.utimesSync(path.join(film, String(name)), 1, 1);

  const read = vi.spyOn(fs, "readFileSync").mockImplementation(() => {
    throw Object.assign(new Error("EMFILE: too many open files"), { code: "EMFILE" });
  });
  const answers = [
    await ask["project:save"]({ ...record, takes: [] }, studio.page()),
    await ask["project:save-scene-continuity"]({}, studio.page()),
    await ask["project:openByPath"](film),
  ];
  read.mockRestore();
  for (const answer of answers)
    expect(answer).toMatchObject({ success: false, error: expect.stringContaining("EMFILE") });
  expect(files()).toEqual(before);
  expect(fs.readFileSync(path.join(film, "project.json"), "utf8")).toBe(manifest);

  const stat = vi.spyOn(fs, "statSync").mockImplementation(() => {
    throw Object.assign(new Error("EIO: i/o error"), { code: "EIO" });
  });
  const asleep = [await ask["project:openByPath"](film), await ask["project:save"](record, studio.page())];
  stat.mockRestore();
  expect(asleep).toEqual([
    { success: false, error: "EIO: i/o error" },
    { success: false, error: "EIO: i/o error" },
  ]);
});
