import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Order } from "../../common/orders.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { keepFakeTakes } from "../../test/fake-ledger.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openedFilm } from "../../test/opened-film.ts";
import { openLastFilm, openRecentProject } from "../film/film-commands.ts";
import { useLateToasts } from "../film/late-toasts.ts";
import { takeInOrders } from "../frame/take-in.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { followRenders } from "./follow-run.ts";
import { voiceWarningIn } from "./run-progress.ts";

const projectPath = "/films/Night Shoot.qvtr";

let studio: ReturnType<typeof openFakeWindow>;
let stop: () => void;
beforeEach(async () => {
  vi.stubGlobal("document", { body: { children: [] }, activeElement: null });
  for (const field of ["HTMLElement", "HTMLInputElement", "HTMLTextAreaElement"])
    vi.stubGlobal(field, class {});
  studio = openFakeWindow();
  studio.answers["project:save"] = { success: true, projectPath, projectName: "Night Shoot" };
  studio.answers["project:openByPath"] = openedFilm(projectPath);
  await openLastFilm();
  useTakesStore.setState({ takes: [] });
  useLateToasts.setState({ toasts: [] });
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

const files = () => useTakesStore.getState().takes.map(({ metadata }) => metadata.filePath);
const kitchen = {
  sceneNumber: 4,
  sceneHeading: "INT. KITCHEN - NIGHT",
  directorNotes: "Slower",
  ordered: { filmStock: "35mm", aspectRatio: "" },
};
const filmed = (videoPath: string) => ({
  success: true as const,
  takes: [{ success: true as const, videoPath, durationSeconds: 6, warnings: ["No voice."] }],
});

test("a take is recorded once with its words, whoever was there when it came, and only in its film", async () => {
  const takes = keepFakeTakes(studio, projectPath);
  takes.order(kitchen, { answer: filmed("/a.mp4") });
  takes.order(kitchen, { answer: filmed("/other.mp4"), film: "/films/Other.qvtr" });
  const headshots = { "actor-1": "/Style/actor-1/noir/headshot.png" };
  studio.answers["production-look:scan-results"] = headshots;
  stop = takeInOrders();
  await vi.waitFor(() => expect(files()).toEqual(["/a.mp4"]));
  const { filmStock } = kitchen.ordered;
  expect(useTakesStore.getState().takes[0]).toMatchObject({
    sceneNumber: 4,
    takeNumber: 1,
    metadata: {
      ...{ sceneHeading: kitchen.sceneHeading, notesBeforeTake: "Slower", filmStock },
      ...{ duration: 6, rating: "unrated", renderWarnings: ["No voice."] },
    },
  });
  expect(useTakesStore.getState().takes[0]?.metadata).not.toHaveProperty("aspectRatio");
  // The take was the first to need them.
  await vi.waitFor(() => expect(useProjectStore.getState().productionLookResults).toEqual(headshots));
  expect(useLateToasts.getState().toasts).toMatchObject([{ noun: "take", room: "direct", sceneNumber: 4 }]);

  // The film wasn't saved before the window died.
  takes.order(kitchen, { answer: filmed("/a.mp4") });
  await vi.waitFor(() => expect(takes.orders).toMatchObject([{ film: "/films/Other.qvtr" }]));
  expect([files().length, useLateToasts.getState().toasts.length]).toEqual([1, 1]);
  const saved = studio.requests.filter(({ channel }) => channel === "takes:save-immediately");
  expect(saved.at(-1)?.argument).toHaveLength(1);
});

test("a take that a look at the disk has found first keeps its rating, and no other has its number", async () => {
  const found = (id: string, filePath: string) =>
    ({ id, sceneNumber: 4, takeNumber: 2, metadata: { filePath, rating: "green" } }) as TakeRecord;
  useTakesStore.setState({ takes: [found("take_1", "/imported.mp4"), found("take_2_disk", "/a.mp4")] });
  keepFakeTakes(studio, projectPath).order(kitchen, { answer: filmed("/a.mp4") });
  stop = takeInOrders();
  const take = { id: "take_2_disk", takeNumber: 3, metadata: { rating: "green", notesBeforeTake: "Slower" } };
  await vi.waitFor(() => expect(useTakesStore.getState().takes[1]).toMatchObject(take));
});

test("what is filmed is shown, for whatever film; what comes by itself is shown at its scene", async () => {
  const takes = keepFakeTakes(studio, projectPath);
  const stops = [followRenders(), takeInOrders()];
  stop = () => stops.forEach((one) => void one());
  // The ledger has been read.
  await new Promise((resolve) => setTimeout(resolve));
  const run = () => useDirectRunStore.getState().actionGeneration;
  const select = useProjectStore.getState().setSelectedScene;
  select(2);
  const late = takes.order(kitchen, { isLate: true });
  expect(run()).toBeNull();
  select(4);
  expect(run()).toMatchObject({ sceneNumber: 4, phase: "shooting" });
  const other = takes.order(kitchen, { film: "/films/Other.qvtr" });
  expect(run()).toMatchObject({ sceneNumber: 0, phase: "preparing" });
  takes.change(other, { answer: { success: false, error: "Refused." } });
  expect(run()).toMatchObject({ sceneNumber: 4 });
  takes.change(late, { answer: filmed("/late.mp4") } as Partial<Order>);
  expect(run()).toBeNull();
  await vi.waitFor(() => expect(files()).toEqual(["/late.mp4"]));
});

test("that a take failed while nobody looked is told once, and stands at its scene until it is read", async () => {
  const takes = keepFakeTakes(studio, projectPath);
  useProductionStore.setState({
    scenes: [{ number: 4, heading: "", location: "", intExt: "INT", position: 0 }],
  });
  const failed = { answer: { success: false, error: "Refused." } };
  takes.order(kitchen, { ...failed, isTold: true });
  const order = takes.order(kitchen, failed);
  stop = takeInOrders();
  const told = () => studio.requests.filter(({ channel }) => channel === "orders:told");
  await vi.waitFor(() => expect(told()).toMatchObject([{ argument: [order.id] }]));
  expect(useLateToasts.getState().toasts).toMatchObject([{ noun: "take", count: 1, hasFailed: true }]);
  expect(takes.orders).toHaveLength(2);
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

test("what a take warns of is said at its scene, and in no other film", async () => {
  stop = followRenders();
  const warn = (projectPath: string) =>
    studio.push("director:progress", { phase: "warning", message: "No voice.", sceneNumber: 4, projectPath });
  const warning = (scene = 4) => voiceWarningIn(scene)(useDirectRunStore.getState());
  warn("/films/Other.qvtr");
  expect(warning()).toBeNull();
  warn(projectPath);
  expect(warning()).toBe("No voice.");
  expect(warning(2)).toBeNull();
  // It is still being filmed.
  keepFakeTakes(studio, projectPath).order(kitchen);
  studio.answers["project:openByPath"] = openedFilm("/films/Other.qvtr");
  await openRecentProject("/films/Other.qvtr");
  expect(warning()).toBeNull();
});
