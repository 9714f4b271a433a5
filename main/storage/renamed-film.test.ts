import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, test } from "vitest";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { featureFilm } from "../../test/feature-film.ts";
import { placeFilm } from "../../test/place-film.ts";
import { projectMediaRoot } from "./media-folder.ts";
import { readRecentProjects } from "./preferences.ts";
import { projectHandlers } from "./project-handlers.ts";
import { takeHandlers } from "./take-handlers.ts";

/** The open film's folder gets another name, or goes away, in the file manager. */

const record = featureFilm({ scenes: 1, takes: 2 });
let studio: TestStudio;
let film: string;
let about: ReturnType<TestStudio["page"]>;
const place = (name: string) => path.join(studio.folders.films, name);
const takesIn = (folder: string) =>
  JSON.parse(fs.readFileSync(path.join(folder, "takes/takes.json"), "utf8"));

beforeEach(async () => {
  studio = createTestStudio();
  film = placeFilm(studio.folders.home, "Film", record);
  fs.mkdirSync(place("Film/Takes/scene-1"), { recursive: true });
  fs.writeFileSync(place("Film/Takes/scene-1/take.mp4"), "");
  await projectHandlers(studio)["project:openByPath"](film);
  about = studio.page({ projectPath: film });
});

test("a film goes on under its new name, and nothing comes back under the old one", async () => {
  fs.renameSync(film, place("Better Title.qvtr"));
  const [take] = record.takes;
  expect(await takeHandlers(studio)["takes:save-immediately"]([take!], about)).toEqual({ success: true });
  expect(takesIn(place("Better Title.qvtr"))).toHaveLength(1);
  expect(studio.desktop.titles.at(-1)).toBe("Better Title • — Quillo Zurere");
  expect(await projectHandlers(studio)["project:save"](record, about)).toEqual({
    success: true,
    projectPath: place("Better Title.qvtr"),
    projectName: "Better Title",
  });
  expect(fs.existsSync(film)).toBe(false);
  expect(readRecentProjects(studio)).toEqual([place("Better Title.qvtr")]);
  expect(projectMediaRoot(studio.folders, place("Better Title.qvtr"))).toBe(place("Film"));

  // A run that began before the film was renamed.
  expect(await takeHandlers(studio)["takes:save-immediately"]([], about)).toEqual({ success: true });
  expect(takesIn(place("Better Title.qvtr"))).toEqual([]);
});

test("a new film under the former name of another is opened itself", async () => {
  const ask = projectHandlers(studio);
  fs.renameSync(film, place("Better Title.qvtr"));
  await ask["project:openByPath"](film);
  expect(studio.project.path).toBe(place("Better Title.qvtr"));
  placeFilm(studio.folders.home, "Film");
  expect(await ask["project:openByPath"](film)).toMatchObject({ projectPath: film, takes: [] });
});

test("a film that is renamed in the moment of a save is saved where it is now, and stays one", async () => {
  const renaming = {
    toJSON: () => (fs.existsSync(film) && fs.renameSync(film, place("Sudden.qvtr"))) || "late",
  };
  const late = { ...record, settings: { ...record.settings, genre: renaming as unknown as string } };
  expect(await projectHandlers(studio)["project:save"](late, about)).toMatchObject({
    success: true,
    projectPath: place("Sudden.qvtr"),
  });
  expect(fs.existsSync(film)).toBe(false);
  expect(JSON.parse(fs.readFileSync(place("Sudden.qvtr/styles.json"), "utf8")).genre).toBe("late");
});

test("media whose folder gets another name are found there at the next save, which says so", async () => {
  fs.renameSync(place("Film"), place("Rushes"));
  const save = () => projectHandlers(studio)["project:save"](record, about);
  expect(await save()).toMatchObject({ success: true, hasRenamedMedia: true });
  expect(await save()).not.toHaveProperty("hasRenamedMedia");
  expect(projectMediaRoot(studio.folders, film)).toBe(place("Rushes"));
});

test("a film whose folder is gone keeps its media in the new one", async () => {
  fs.renameSync(film, path.join(studio.folders.home, "Elsewhere.qvtr"));
  const saved = await projectHandlers(studio)["project:save"](record, about);
  expect(saved).toMatchObject({ success: true, wasGone: true, projectPath: film });
  expect(projectMediaRoot(studio.folders, film)).toBe(place("Film"));
  expect(takesIn(film)).toHaveLength(2);
});

test("a film that was deleted does not go on in another folder that was made since", async () => {
  const copy = path.join(studio.folders.home, "Copy.qvtr");
  fs.cpSync(film, copy, { recursive: true });
  fs.rmSync(film, { recursive: true });
  // The first new folder mostly gets the number that the deleted one had on the disk.
  for (const name of ["One", "Two", "Three"]) fs.cpSync(copy, place(`${name}.qvtr`), { recursive: true });
  const saved = await projectHandlers(studio)["project:save"](record, about);
  expect(saved).toMatchObject({ success: true, wasGone: true, projectPath: film });
});
