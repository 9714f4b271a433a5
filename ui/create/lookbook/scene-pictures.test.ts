/*
 * Runs opening and dropping against a fake window with prepared answers, then looks at the
 * requests, the store and the events that result.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { SceneRecord } from "../../../common/production.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useLookbook } from "./lookbook.ts";
import { dropImageOnSceneBin, openScene } from "./scene-pictures.ts";

afterEach(() => vi.unstubAllGlobals());

test("a scene's pictures are read once, and again when its place gets one in any scene there", async () => {
  const { answers, requests, events } = openFakeWindow();
  const scenes = ["JO’S CAR", "PIER", "JO'S CAR", "JO'S CAR"].map((location, index) => ({
    number: index + 1,
    location,
  }));
  useProductionStore.setState({ scenes: scenes as SceneRecord[] });
  answers["bin:list-scene-images"] = { locations: ["/a.jpg", "/a.jpg"], keyframes: ["/b.jpg"] };
  // Takes the requests out as it reads them, so each call tells only of the scenes read since the
  // last one.
  const read = () =>
    requests
      .splice(0)
      .flatMap(({ channel, argument }) =>
        channel === "bin:list-scene-images" ? (argument as { sceneNumber: number }).sceneNumber : [],
      );
  const [car, pier, laterCar] = scenes;
  for (const isOpen of [true, false]) for (const scene of [car, pier, laterCar]) openScene(scene!, isOpen);
  // The path that was answered twice is there once, and bins that the answer lacks are empty.
  const filled = { location: ["/a.jpg"], actors: [], keyframes: ["/b.jpg"], storyboards: [] };
  await vi.waitFor(() => expect(useLookbook.getState().scenes).toEqual({ 1: filled, 2: filled, 3: filled }));
  openScene(car!, true);
  // Folding the scenes and opening the first one again added no reads.
  expect(read()).toEqual([1, 2, 3]);

  answers["bin:save-scene-image"] = { success: true };
  await dropImageOnSceneBin(laterCar!, "location", "/c.jpg");
  expect(requests[0]?.argument).toEqual({
    ...{ sceneNumber: 3, category: "location", srcPath: "/c.jpg", locationName: "JO'S CAR" },
  });
  // Scene 3 comes first, as the one that changed, then scene 1, whose curly apostrophe doesn't
  // make it another place. Scene 4 plays there too but was never opened.
  expect(read()).toEqual([3, 1]);
  expect(events.map(([name]) => name)).toEqual(["location_dragged_to_scene"]);

  answers["bin:save-scene-image"] = { success: false, error: "Source not found", kind: "missing file" };
  await dropImageOnSceneBin(pier!, "actors", "/gone.jpg");
  expect(useLookbook.getState().problem).toEqual({
    at: "scenes:2:actors",
    message: "The file of this picture is no longer there. Choose another one.",
  });
  // Still the event from before: a failed drop fires none.
  expect(events).toHaveLength(1);
});
