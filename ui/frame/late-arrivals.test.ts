import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { LateArrivalEvent } from "../../common/late-arrival.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openRecentProject } from "../film/film-commands.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { followLateArrivals } from "./late-arrivals.ts";
import { titleOf, useLateToasts } from "./late-toasts.ts";

const harbour = "/films/Harbour.qvtr";
let push: ReturnType<typeof openFakeWindow>["push"];
let stop: () => void;
beforeEach(async () => {
  const studio = openFakeWindow();
  ({ push } = studio);
  studio.answers["project:openByPath"] = {
    ...{ success: true, projectPath: harbour, projectName: "Harbour", settings: {}, takes: [], shots: [] },
    ...{ characters: [], actors: [], castActors: [], castAssignments: [], castAuditions: [], locations: [] },
    ...{ screenplay: null, scenes: [], keyScene: null, lookbookFrames: {}, sceneContinuity: {} },
  };
  await openRecentProject(harbour);
  stop = followLateArrivals();
});
afterEach(() => {
  stop();
  useLateToasts.setState({ toasts: [] });
  vi.unstubAllGlobals();
});

const arrive = (what: LateArrivalEvent["what"], file: string, more: Partial<LateArrivalEvent> = {}) =>
  push("orders:late-arrival", { what, file, projectPath: harbour, ...more });
const toasts = () => useLateToasts.getState().toasts.map((toast) => `${titleOf(toast)}: ${toast.text}`);

test("what comes to one place has one toast, and lies where it is listed", async () => {
  arrive("restyled clip", "/media/Takes/restyle/restyle_1773500960000.mp4", { duration: 5 });
  arrive("new face", "/film/takes/fx-faceswap-7-1773500960001.mp4", { duration: 5 });
  await vi.waitFor(() => expect(toasts()).toHaveLength(2));
  expect(toasts()).toEqual(["Restyled clip ready: In the Clip Bin", "New face ready: In the Clip Bin"]);
  expect(useImportedMediaStore.getState().videos).toHaveLength(2);
});
