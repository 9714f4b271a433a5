import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { closeProject, openRecentProject } from "../film/film-commands.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";
import { followPictureOrders, orderPicture } from "./picture-orders.ts";

const harbour = "/films/Harbour.qvtr";
const look = { sceneNumber: 4, shows: "look", characterId: "char_nora", actorId: null } as const;
const screenTest = "production:screen-test";

let studio: ReturnType<typeof openFakeWindow>;
let stop: () => void;
beforeEach(async () => {
  studio = openFakeWindow();
  const opened = (projectPath: string) => ({
    ...{
      success: true,
      settings: {},
      screenplay: null,
      scenes: [],
      characters: [],
      actors: [],
      castActors: [],
    },
    ...{ castAssignments: [], castAuditions: [], locations: [], takes: [], shots: [], keyScene: null },
    ...{ lookbookFrames: {}, sceneContinuity: {}, projectPath, projectName: "Harbour" },
  });
  studio.answers["project:openByPath"] = (path = harbour) => opened(path as string);
  studio.answers["project:save"] = { success: true, projectPath: harbour, projectName: "Harbour" };
  await openRecentProject(harbour);
  stop = followPictureOrders();
});
afterEach(() => {
  stop();
  useDirectRunStore.setState({ pictureOrders: [] });
  vi.unstubAllGlobals();
});

const sent = () => studio.requests.filter(({ channel }) => channel === screenTest);
const lookInScene = () => useProjectStore.getState().sceneContinuity["scene-4"]?.characters?.char_nora;
/** The one look that these tests have painted. */
const order = () => orderPicture(look, "productionScreenTest", { headshotPath: "/anna.png" });
const orders = () => useDirectRunStore.getState().pictureOrders;

/** Answers by hand, as late as a test wants. */
function paintLater() {
  const painting = Promise.withResolvers<object>();
  studio.answers[screenTest] = () => painting.promise;
  return (answer: object = { success: true, imagePath: "/look.jpg" }) => painting.resolve(answer);
}

test("a second press orders nothing, and the picture finds its film however late it comes", async () => {
  const finish = paintLater();
  const ordered = order();
  await order();
  await vi.waitFor(() => expect(sent()).toHaveLength(1));
  expect(sent()[0]?.about).toMatchObject({ projectPath: harbour, order: orders()[0]?.id });

  await openRecentProject("/films/Other.qvtr");
  finish();
  await ordered;
  expect(lookInScene()).toBeUndefined();
  await openRecentProject(harbour);
  await vi.waitFor(() => expect(lookInScene()).toMatchObject({ bodyShot: "/look.jpg", approved: true }));
  expect(orders()).toEqual([]);
});

test("a reloaded window asks for what it ordered, and never orders it again", async () => {
  paintLater();
  void order();
  await vi.waitFor(() => expect(sent()).toHaveLength(1));
  const id = orders()[0]?.id;

  stop();
  useDirectRunStore.setState({ pictureOrders: [] });
  const finish = paintLater();
  stop = followPictureOrders();
  await order();
  expect(sent().slice(1)).toMatchObject([{ about: { order: id, isRepeat: true } }]);
  finish();
  await vi.waitFor(() => expect(lookInScene()?.bodyShot).toBe("/look.jpg"));
});

test("a picture that came while another film was open is in its place also after a restart", async () => {
  const finish = paintLater();
  const ordered = order();
  await vi.waitFor(() => expect(sent()).toHaveLength(1));
  await openRecentProject("/films/Other.qvtr");
  finish();
  await ordered.catch(() => {});
  await vi.waitFor(() => expect(orders()).toMatchObject([{ path: "/look.jpg" }]));

  stop();
  vi.resetModules();
  const anew = await import("./picture-orders.ts");
  const { openRecentProject: open } = await import("../film/film-commands.ts");
  const { useProjectStore: project } = await import("../stores/project.ts");
  stop = anew.followPictureOrders();
  await open(harbour);
  const look = () => project.getState().sceneContinuity["scene-4"]?.characters?.char_nora?.bodyShot;
  await vi.waitFor(() => expect(look()).toBe("/look.jpg"));
  expect(sent()).toHaveLength(1);
});

test("what went wrong stands in the slot until the next try", async () => {
  paintLater()({ success: false, error: "No credit left." });
  await order();
  expect(orders()).toMatchObject([{ error: "No credit left." }]);
  paintLater()();
  await order();
  expect([orders(), lookInScene()?.bodyShot]).toEqual([[], "/look.jpg"]);

  await closeProject();
  await order();
  expect(sent()).toHaveLength(2);
  expect(orders()).toMatchObject([{ error: expect.stringContaining("Save your project first") }]);
});

test("after the machine has slept an opening frame can be made again, and both come", async () => {
  const paths = () =>
    useProjectStore.getState().sceneContinuity["scene-4"]?.anchorFrames?.map((f) => f.imagePath);
  const frames: ((answer: object) => void)[] = [];
  studio.answers["opening-frame:compose"] = () => new Promise((resolve) => frames.push(resolve));
  const compose = () =>
    orderPicture({ sceneNumber: 4, shows: "opening frame" }, "composeOpeningFrame", { sceneNumber: 4 });
  void compose();
  await vi.waitFor(() => expect(frames).toHaveLength(1));
  await compose();
  studio.push("system:did-wake");
  void compose();
  await vi.waitFor(() => expect(frames).toHaveLength(2));
  for (const [i, finish] of frames.entries()) finish({ success: true, path: `/frame-${i}.jpg` });
  await vi.waitFor(() => expect(paths()).toEqual(["/frame-0.jpg", "/frame-1.jpg"]));
});
