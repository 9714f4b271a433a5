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
  const keep = (key: string, value: unknown) => studio.localStorage.setItem(key, JSON.stringify(value));
  keep("qvtr_ordered_views", { "/ada.png": "views.json" });
  keep("qvtr_ordered_faces", { [benId]: { order: "face.json", face } });
  studio.answers["unfinished:answer"] = ({ name }: { name: string }) => ({
    answer: { success: true, ...(name === "views.json" ? { images } : { imagePath: "/ben.png" }) },
  });
  studio.answers["image:generate-reference-pack"] = { success: true, images };

  awaitOrderedFaces();
  awaitOrderedViews();
  awaitOrderedFaces();
  const actors = () => useCastStore.getState().actors;
  await vi.waitFor(() => expect(actors().map((actor) => actor.generatedImages)).toEqual([images, images]));
  expect(actors()[1]).toMatchObject({ name: "Ben", headshotPath: "/ben.png" });
  await askForViews({ ...face, headshotPath: "/ada.png" });
  const packs = studio.requests.filter(({ channel }) => channel === "image:generate-reference-pack");
  expect(packs).toMatchObject([{ argument: { headshotPath: "/ben.png" } }]);
  const isLeft = ["qvtr_ordered_views", "qvtr_ordered_faces"].map((key) => studio.localStorage.getItem(key));
  expect(isLeft).toEqual(["{}", "{}"]);
});
