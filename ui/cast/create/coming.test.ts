import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useLateToasts } from "../../film/late-toasts.ts";
import { useCastStore } from "../../stores/cast.ts";
import { awaitActorOrders, orderFace } from "./coming.ts";
import { askForViews } from "./views.ts";

afterAll(() => vi.unstubAllGlobals());

test("that a face has failed is told as long as the actor has none", async () => {
  const studio = openFakeWindow();
  studio.answers["image:generate-headshot"] = { success: false, error: "Declined." };
  studio.answers["image:enhance-prompt"] = { success: false, enhanced: "" };
  const { createActor, updateActor, deleteActor } = useCastStore.getState();
  const [ada, ben] = ["Ada", "Ben"].map((name) => createActor({ name })) as [string, string];
  const told = () => useLateToasts.getState().toasts.map(({ text }) => text);
  [ada, ben].forEach(orderFace);
  await vi.waitFor(() => expect(told()).toEqual(["Ada: Declined.", "Ben: Declined."]));
  updateActor(ada, { description: "A pianist." }, "");
  expect(told()).toHaveLength(2);
  updateActor(ada, { headshotPath: "/ada.png" }, "");
  expect(told()).toEqual(["Ben: Declined."]);
  deleteActor(ben);
  expect(told()).toEqual([]);
  useCastStore.setState({ actors: [] });
});

test("pictures that were ordered for stored actors before the window closed still reach them", async () => {
  const studio = openFakeWindow();
  const images = ["headshot", "profile"].map((type) => ({ type, path: `/${type}.png` }));
  const { createActor } = useCastStore.getState();
  createActor({ name: "Ada", headshotPath: "/ada.png" });
  createActor({ name: "Ben", faceOrder: "face" });
  createActor({ name: "Cy", headshotPath: "/cy.png", generatedImages: images });
  let ledger = [
    { id: "views", kind: "views", place: "/ada.png", about: {} },
    { id: "view", kind: "view", place: "", about: { headshotPath: "/cy.png", type: "profile" } },
    { id: "face", kind: "face", place: "", about: {} },
    ...["face", "voices"].map((kind) => ({
      ...{ id: `${kind} taken in by the last window`, kind, place: "", about: {} },
    })),
  ];
  studio.answers["orders:list"] = () => ledger;
  studio.answers["orders:close"] = (ids: string[]) => {
    ledger = ledger.filter(({ id }) => !ids.includes(id));
  };
  studio.answers["orders:answer"] = (id: string) => ({
    ...{ success: true, ...(id === "views" ? { images } : { imagePath: "/ben.png" }) },
  });
  studio.answers["image:generate-reference-pack"] = { success: true, images };

  void awaitActorOrders();
  const actors = () => useCastStore.getState().actors;
  await vi.waitFor(() =>
    expect(actors().map((actor) => actor.generatedImages)).toEqual([
      images,
      images,
      [images[0], { type: "profile", path: "/ben.png" }],
    ]),
  );
  expect(actors()[1]).toMatchObject({ name: "Ben", headshotPath: "/ben.png" });
  await askForViews({
    headshotPath: "/ada.png",
    actorDescription: "female",
    workingActorId: "actor-custom-1",
  });
  const packs = studio.requests.filter(({ channel }) => channel === "image:generate-reference-pack");
  expect(packs).toMatchObject([{ argument: { headshotPath: "/ben.png" } }]);
  await vi.waitFor(() => expect(ledger).toEqual([]));
});
