import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TakeRecord } from "../../../common/takes.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { selectTake } from "./change-takes.ts";
import { pickupsView } from "./scene-takes.ts";
import { takeOnMonitor, useTravellingPickup } from "./shown-take.ts";

beforeEach(() => void openFakeWindow());
afterEach(() => void vi.unstubAllGlobals());

const take = (id: string, sceneNumber: number, metadata: object = {}) =>
  ({ id, sceneNumber, takeNumber: 1, metadata }) as TakeRecord;

test("a pickup shot stays on the monitor of its scene, and goes along to others when it was chosen among the pickups", () => {
  const isPickupShot = true;
  const pickups = [take("pickup", 1, { isPickupShot }), take("loose", 0, { isPickupShot })];
  useTakesStore.setState({ takes: [take("one", 1), take("two", 2), ...pickups] });
  const goTo = (view: number) => useProjectStore.getState().setSelectedScene(view);
  const arrives = (takeId: string, sceneNumber: number) =>
    useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber, takeId });
  const isShownIn = (view: number) => {
    goTo(view);
    const { selectedTakeId } = useDirectRoom.getState();
    const { takeId } = useTravellingPickup.getState();
    return takeOnMonitor(useTakesStore.getState().takes, view, selectedTakeId, takeId)?.id;
  };

  goTo(1);
  arrives("pickup", 1);
  expect([isShownIn(1), isShownIn(2), isShownIn(1)]).toEqual(["pickup", "two", "pickup"]);
  selectTake("pickup");
  expect(isShownIn(2)).toBe("two");
  goTo(pickupsView);
  arrives("loose", pickupsView);
  expect([isShownIn(pickupsView), isShownIn(2)]).toEqual(["loose", "two"]);

  goTo(pickupsView);
  selectTake("pickup");
  expect([isShownIn(2), isShownIn(1)]).toEqual(["pickup", "pickup"]);
  // From the review, which lists the pickups while one is on the monitor, and with another face.
  goTo(2);
  selectTake("loose");
  expect([isShownIn(2), isShownIn(1)]).toEqual(["loose", "loose"]);
  useTakesStore.getState().addTake(take("", 0, { isPickupShot, sourceTakeId: "loose" }));
  const { id } = useTakesStore.getState().takes.at(-1)!;
  goTo(2);
  arrives(id, 2);
  expect(isShownIn(2)).toBe(id);
  selectTake("two");
  expect(isShownIn(1)).toBe("pickup");
});
