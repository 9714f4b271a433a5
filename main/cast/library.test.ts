import fs from "node:fs";
import path from "node:path";
import { beforeEach, describe, expect, test } from "vitest";
import type { ActorRecord, CastSave } from "../../common/cast.ts";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { changeActorLibrary, withoutDeletedActors } from "../storage/actor-library.ts";
import { libraryHandlers } from "./library.ts";

const ada: ActorRecord = { id: "ada", name: "Ada" };
const ben: ActorRecord = { id: "ben", name: "Ben" };

let studio: TestStudio;
let cast: ReturnType<typeof libraryHandlers>;
let library: string;

beforeEach(() => {
  studio = createTestStudio();
  cast = libraryHandlers(studio);
  library = path.join(studio.folders.actors, "global-actors.json");
});

const save = (castActors: ActorRecord[], rest: Partial<CastSave> = {}, about?: string) =>
  cast["actor:save-cast"]({ castActors, ...rest } as CastSave, studio.page({ projectPath: about }));
const load = () => cast["actors:load-global"]();
const read = (file: string) => JSON.parse(fs.readFileSync(file, "utf8"));

function openFilm(): string {
  studio.project.path = path.join(studio.folders.films, "Night Shoot.qvtr");
  fs.mkdirSync(studio.project.path, { recursive: true });
  return studio.project.path;
}

describe("the actor library", () => {
  test("is shared by all films and survives a window that lost its memory", () => {
    expect(load()).toEqual({ success: true, actors: [] });
    expect(save([ada, ben])).toEqual({ success: true });
    save([]);
    expect(load()).toEqual({ success: true, actors: [ada, ben] });
  });

  test("forgets deleted actors for good, the last one too, until they are back in the window's list", () => {
    save([ada, ben]);
    save([ada]);
    expect(withoutDeletedActors(studio.folders, [ada, ben])).toEqual([ada]);
    save([]);
    expect(withoutDeletedActors(studio.folders, [ada, ben])).toEqual([]);
    expect(load().actors).toEqual([]);
    save([ben]);
    expect(withoutDeletedActors(studio.folders, [ada, ben])).toEqual([ben]);
  });

  test("keeps actors that the window never saw, and forgets those it names as deleted", () => {
    save([ada, ben]);
    const cem: ActorRecord = { id: "cem", name: "Cem" };
    save([cem], { deletedActorIds: [] });
    expect(load().actors).toEqual([cem, ada, ben]);
    save([cem], { deletedActorIds: ["ada"] });
    expect(load().actors).toEqual([cem, ben]);
    save([], { deletedActorIds: ["ada", "ben", "cem"] });
    expect(load().actors).toEqual([]);
  });

  test("that is damaged is reported, and set aside before anything replaces it", () => {
    save([ada]);
    fs.writeFileSync(library, '[{"id": "ad');
    expect(load()).toMatchObject({ success: false, actors: [], error: expect.stringContaining("JSON") });
    expect(() => changeActorLibrary(studio.folders, (actors) => [...actors, ben])).toThrow("JSON");
    save([]);
    expect(fs.readFileSync(library, "utf8")).toBe('[{"id": "ad');

    save([ben]);
    expect(load().actors).toEqual([ben]);
    const aside = fs.readdirSync(studio.folders.actors).find((name) => name.includes(".corrupt-"))!;
    expect(fs.readFileSync(path.join(studio.folders.actors, aside), "utf8")).toBe('[{"id": "ad');
  });

  test("moves in from its old place once", () => {
    const old = path.join(studio.folders.home, "Library/Application Support/quillo-kestrane/actors");
    fs.mkdirSync(old, { recursive: true });
    fs.writeFileSync(path.join(old, "global-actors.json"), JSON.stringify([ada]));
    expect(load().actors).toEqual([ada]);
    changeActorLibrary(studio.folders, (actors) => [...actors, ben]);
    expect(load().actors).toEqual([ada, ben]);
  });
});

describe("a film's cast", () => {
  test("is saved behind its guards, with one snapshot for a burst", () => {
    const film = openFilm();
    const assignment = { characterName: "MIRA", actorId: "ada", callbackActorIds: [] };
    const audition = { id: "a1", sceneNumber: 1, roleAssignments: [], videoPath: "/a.mp4", createdAt: "" };
    save([ada], { castAssignments: [assignment], castAuditions: [audition] });
    // Undo brings back no earlier actors, so it would go back to nothing.
    save([ada, ben], { castAssignments: [assignment], castAuditions: [audition] });
    expect(fs.existsSync(path.join(film, "snapshots"))).toBe(false);
    const recast = { ...assignment, actorId: "ben" };
    save([ada, ben], { castAssignments: [recast], castAuditions: [audition] });
    save([]);
    expect(read(path.join(film, "actors/cast-actors.json"))).toEqual([ada, ben]);
    expect(read(path.join(film, "actors/cast-assignments.json"))).toEqual([recast]);
    expect(read(path.join(film, "actors/cast-auditions.json"))).toEqual([]);
    expect(fs.readdirSync(path.join(film, "snapshots"))).toHaveLength(1);
    expect(studio.desktop.told("snapshot:created")).toHaveLength(1);
    expect(studio.project.hasUnsavedChanges).toBe(true);
  });

  test("of another film is refused, but its actors reach the library", () => {
    const film = openFilm();
    expect(save([ada], {}, "/films/Other.qvtr")).toMatchObject({ success: false });
    expect(fs.readdirSync(film)).toEqual([]);
    expect(load().actors).toEqual([ada]);
  });
});
