import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { saveStylesNow, useProjectStore } from "./project.ts";
import { holdSends } from "./send-to-film.ts";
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
