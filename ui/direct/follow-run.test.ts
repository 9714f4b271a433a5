import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DirectorResult } from "../../common/direct/run.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openLastFilm } from "../film/film-commands.ts";
import { useLateToasts } from "../frame/late-toasts.ts";
import { takeInOrders } from "../frame/take-in.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { followRenders } from "./follow-run.ts";

const projectPath = "/films/Night Shoot.qvtr";
const take: DirectorResult = {
  success: true,
  projectPath,
  sceneNumber: 4,
  videoPath: "/scene4_take_7.mp4",
  durationSeconds: 6,
  warnings: ["No voice."],
  ordered: { sceneHeading: "INT. KITCHEN - NIGHT", notesBeforeTake: "Slower" },
};

let studio: ReturnType<typeof openFakeWindow>;
let stop: () => void;
beforeEach(async () => {
  studio = openFakeWindow();
  studio.answers["project:save"] = { success: true, projectPath, projectName: "Night Shoot" };
  studio.answers["project:openByPath"] = {
    ...{ success: true, projectPath, projectName: "Night Shoot", settings: {}, screenplay: null },
    ...{ characters: [], actors: [], castActors: [], castAssignments: [], castAuditions: [], locations: [] },
    ...{ takes: [], scenes: [], shots: [], keyScene: null, lookbookFrames: {}, sceneContinuity: {} },
  };
  await openLastFilm();
  useTakesStore.setState({ takes: [] });
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

const files = () => useTakesStore.getState().takes.map(({ metadata }) => metadata.filePath);
const cleared = () => studio.requests.filter(({ channel }) => channel === "director:clear-pipeline-result");

test("every take of the open film is recorded once, also what a reloaded window missed", async () => {
  studio.answers["director:get-pipeline-state"] = { isRunning: false, phase: "done", pendingResult: take };
  stop = followRenders();
  await vi.waitFor(() => expect(cleared()).toHaveLength(1));
  studio.push("director:pipeline-complete", take);
  studio.push("director:pipeline-complete", {
    ...take,
    projectPath: "/films/Other.qvtr",
    videoPath: "/o.mp4",
  });
  const broken = { ...take, success: false, error: "Refused.", videoPath: "/part.mp4" };
  studio.push("director:pipeline-complete", broken);
  await vi.waitFor(() => expect(cleared()).toHaveLength(4));

  expect(files()).toEqual([take.videoPath, "/part.mp4"]);
  expect(useTakesStore.getState().takes[0]).toMatchObject({
    sceneNumber: 4,
    takeNumber: 1,
    metadata: { ...take.ordered, duration: 6, rating: "unrated", renderWarnings: ["No voice."] },
  });
  const saved = studio.requests.filter(({ channel }) => channel === "takes:save-immediately");
  expect(saved.at(-1)?.argument).toHaveLength(2);
});

test("a take that no window has recorded comes with its words when its film is open", async () => {
  const order = {
    id: "one",
    kind: "take",
    place: "",
    orderedAt: "",
    folders: [],
    files: [],
    film: projectPath,
  };
  studio.answers["orders:list"] = [{ ...order, about: { result: take }, answer: { success: true } }];
  stop = takeInOrders();
  await vi.waitFor(() => expect(files()).toEqual([take.videoPath]));
  expect(useTakesStore.getState().takes[0]?.metadata).toMatchObject(take.ordered!);
  expect(useLateToasts.getState().toasts).toMatchObject([{ noun: "take", room: "direct", sceneNumber: 4 }]);
  // The event of a run that has ended just now comes first.
  studio.push("orders:changed", { ...order, id: "two", about: { result: take }, answer: { success: true } });
  await vi.waitFor(() => expect(studio.requests.at(-1)?.channel).toBe("orders:close"));
  expect([files().length, useLateToasts.getState().toasts.length]).toEqual([1, 1]);
});

test("after a sleep nobody is asked to order again what is still filmed", async () => {
  studio.answers["director:get-pipeline-state"] = {
    ...{ isRunning: true, phase: "shooting", projectPath, sceneNumber: 4 },
  };
  stop = followRenders();
  const run = () => useDirectRunStore.getState().actionGeneration;
  await vi.waitFor(() => expect(run()).toMatchObject({ sceneNumber: 4, phase: "shooting" }));
  const asked = () =>
    studio.requests.filter(({ channel }) => channel === "director:get-pipeline-state").length;
  const before = asked();
  studio.push("system:did-wake");
  await vi.waitFor(() => expect(asked()).toBe(before + 1));
  expect(run()?.error).toBeNull();
  studio.answers["director:get-pipeline-state"] = { isRunning: false, phase: "" };
  studio.push("system:did-wake");
  await vi.waitFor(() => expect(run()?.error).toMatch(/^Render interrupted/));
});

test("what a take has learned of its scene goes with the film, and into no other", async () => {
  stop = followRenders();
  const learned = { characterWardrobe: { MARA: "An oilskin" }, locationDescription: "not for the window" };
  const event = { sceneNumber: 4, sceneKey: "scene-4", scene: learned };
  studio.push("scene:learned", { ...event, projectPath: "/films/Other.qvtr", sceneKey: "scene-1" });
  studio.push("scene:learned", { ...event, projectPath });
  const scenes = () => useProjectStore.getState().sceneContinuity;
  await vi.waitFor(() => expect(Object.keys(scenes())).toEqual(["scene-4"]));
  expect(scenes()["scene-4"]).toMatchObject({
    characterWardrobe: learned.characterWardrobe,
    locationDescription: "",
  });
});
