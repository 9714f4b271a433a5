import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useCastStore } from "../../stores/cast.ts";
import { askForViews, awaitOrderedViews } from "../create/views.ts";
import { awaitOrderedFaces } from "./late-face.ts";

afterAll(() => vi.unstubAllGlobals());

test("pictures that were ordered for stored actors before the window closed still reach them", async () => {
  const studio = openFakeWindow();
  const face = { actorDescription: "female", workingActorId: "actor-custom-1" };
  const images = ["headshot", "profile"].map((type) => ({ type, path: `/${type}.png` }));
  const { createActor } = useCastStore.getState();
  createActor({ name: "Ada", headshotPath: "/ada.png" });
  const benId = createActor({ name: "Ben" });
  let ledger = [
    { id: "views", kind: "views", place: "/ada.png", about: {} },
    { id: "face", kind: "face", place: "", about: { actorId: benId, ...face } },
  ];
  studio.answers["orders:list"] = () => ledger;
  studio.answers["orders:close"] = (ids: string[]) => {
    ledger = ledger.filter(({ id }) => !ids.includes(id));
  };
  studio.answers["orders:answer"] = (id: string) => ({
    ...{ success: true, ...(id === "views" ? { images } : { imagePath: "/ben.png" }) },
  });
  studio.answers["image:generate-reference-pack"] = { success: true, images };

  void awaitOrderedFaces();
  void awaitOrderedViews();
  void awaitOrderedFaces();
  const actors = () => useCastStore.getState().actors;
  await vi.waitFor(() => expect(actors().map((actor) => actor.generatedImages)).toEqual([images, images]));
  expect(actors()[1]).toMatchObject({ name: "Ben", headshotPath: "/ben.png" });
  await askForViews({ ...face, headshotPath: "/ada.png" });
  const packs = studio.requests.filter(({ channel }) => channel === "image:generate-reference-pack");
  expect(packs).toMatchObject([{ argument: { headshotPath: "/ben.png" } }]);
  expect(ledger).toEqual([]);

  ledger = [{ id: "view", kind: "view", place: "", about: { headshotPath: "/ada.png", type: "profile" } }];
  await awaitOrderedViews();
  const anew = { type: "profile", path: "/ben.png" };
  await vi.waitFor(() => expect(actors()[0]?.generatedImages).toEqual([images[0], anew]));
  expect(ledger).toEqual([]);
});
