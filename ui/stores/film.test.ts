import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { followRename, holdSends, idOfFilmAt, ifSameProject, projectToken } from "./film.ts";
import { saveStylesNow, useProjectStore } from "./project.ts";
import { saveTakesNow, useTakesStore } from "./takes.ts";

const film = () => useProjectStore.getState();

let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  studio = openFakeWindow();
});
afterEach(async () => {
  await arrival();
  vi.unstubAllGlobals();
});

/** What is on its way has arrived, and what waited for it is under way. */
const arrival = () => new Promise((resolve) => setTimeout(resolve));

describe("whose answer it is", () => {
  test("an answer is applied as long as its film is open, and again when the film is opened again", () => {
    film().enterFilm("/films/A.qvtr", "A");
    const token = projectToken();
    const arrives = () => ifSameProject(token, () => {});

    film().enterFilm("/films/A.qvtr", "A");
    expect(arrives()).toBe(true);
    film().moveFilm("/films/A, second cut.qvtr", "A, second cut");
    expect(arrives()).toBe(true);

    film().enterFilm("/films/A.qvtr", "A");
    expect(arrives()).toBe(false);
    film().beginFilm();
    expect(arrives()).toBe(false);
    film().enterFilm("/films/A, second cut.qvtr", "A, second cut");
    expect(arrives()).toBe(true);

    film().beginFilm("A", "/films/A, second cut.qvtr");
    expect(arrives()).toBe(false);
  });

  test("what was ordered before a film was renamed finds it, also after a reload, and no film in its old place", () => {
    film().enterFilm("/films/Draft.qvtr", "Draft");
    film().moveFilm("/films/Final.qvtr", "Final");
    followRename("/films/Draft.qvtr", "/films/Final.qvtr");
    film().enterFilm("/films/Final.qvtr", "Final");
    expect(idOfFilmAt("/films/Draft.qvtr")).toBe(projectToken());
    film().enterFilm("/films/Draft.qvtr", "Another");
    expect(idOfFilmAt("/films/Draft.qvtr")).toBe(projectToken());
    expect(idOfFilmAt("/films/Final.qvtr")).not.toBe(projectToken());

    // A new window reads its open orders before it hears of any film.
    const token = idOfFilmAt("/films/Before.qvtr");
    followRename("/films/Before.qvtr", "/films/After.qvtr");
    film().enterFilm("/films/After.qvtr", "After");
    expect(projectToken()).toBe(token);
  });

  test("what is not applied is not called", () => {
    const apply = vi.fn();
    expect(ifSameProject("another film", apply)).toBe(false);
    expect(apply).not.toHaveBeenCalled();
  });
});

describe("what goes to disk at once", () => {
  test("says which film it belongs to", async () => {
    film().beginFilm("A", "/films/A.qvtr");
    saveTakesNow();
    await arrival();
    film().moveFilm("/films/B.qvtr", "B");
    saveTakesNow();
    await arrival();
    film().beginFilm();
    saveTakesNow();
    expect(studio.requests.map((request) => request.about)).toMatchObject([
      { projectPath: "/films/A.qvtr" },
      { projectPath: "/films/B.qvtr" },
      { projectPath: null },
    ]);
  });

  test("goes one at a time, so that a slider leaves no queue behind", async () => {
    for (let seconds = 5; seconds <= 180; seconds++) film().setSceneDurationSecs("scene-1", seconds);
    expect(studio.requests).toHaveLength(1);
    await arrival();
    await arrival();
    const sent = studio.requests.map(({ argument }) => argument);
    expect(sent).toMatchObject([
      { "scene-1": { sceneDurationSecs: 5 } },
      { "scene-1": { sceneDurationSecs: 180 } },
    ]);
  });

  test("waits while it is held, then goes once, as it stands then", () => {
    film().beginFilm("A", "/films/A.qvtr");
    const release = holdSends();
    const releaseTakes = holdSends("savesTakesImmediately");
    film().setDirectorNotes("scene-1", "slower");
    film().setDirectorNotes("scene-1", "faster");
    saveTakesNow();
    expect(studio.requests).toEqual([]);

    film().enterFilm("/films/B.qvtr", "B");
    useProjectStore.setState({ sceneContinuity: { "scene-4": { directorNotes: "from B" } } });
    release();
    expect(studio.requests).toEqual([
      {
        channel: "project:save-scene-continuity",
        argument: { "scene-4": { directorNotes: "from B" } },
        about: { projectPath: "/films/B.qvtr" },
      },
    ]);

    useTakesStore.getState().clearAllTakes();
    releaseTakes();
    expect(studio.requests.map((request) => request.channel)).toEqual([
      "project:save-scene-continuity",
      "takes:save-immediately",
    ]);
  });

  test("carries the whole look of the film", () => {
    film().beginFilm();
    film().updateSettings({ lookStyle: "noir" });
    film().setContentMode("animation");
    film().setSelectedVideoModel("veo-3-fast");
    saveStylesNow();
    expect(studio.requests.at(-1)?.argument).toMatchObject({
      aspectRatio: "2.39:1",
      lookStyle: "noir",
      contentMode: "animation",
      animationStyleId: null,
      selectedVideoModel: "veo-3-fast",
    });
  });

  test("a bridge that fails or is missing leaves the change in the window", () => {
    vi.stubGlobal("window", {
      dispatchEvent() {},
      studioBridge: { saveSceneContinuity: () => Promise.reject(new Error("The studio has ended.")) },
    });
    film().setDirectorNotes("scene-1", "kept");
    vi.stubGlobal("window", undefined);
    film().setSkipStoryboard("scene-1", true);
    expect(film().getSceneContinuity("scene-1")).toMatchObject({
      directorNotes: "kept",
      skipStoryboard: true,
    });
  });
});
