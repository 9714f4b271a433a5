/*
 * Checks the production store's characters, locations, scenes and shots. Much of it is about
 * identity: a change that alters nothing must leave the very same state object, and a real one
 * must replace only the record concerned. Each test starts from a cleared production and a fresh
 * fake window, which records the events that the store announces.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SceneRecord } from "../../common/production.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { useProductionStore } from "./production.ts";

const production = () => useProductionStore.getState();

let studio: ReturnType<typeof openFakeWindow>;
// The store is shared by all tests here, so what one test added has to be cleared before the next.
beforeEach(() => {
  studio = openFakeWindow();
  production().clearProduction();
});
afterEach(() => {
  vi.unstubAllGlobals();
  // One test stops the clock; without this the later ones would run on its fake time.
  vi.useRealTimers();
});

test("a new character has an id, times and no wardrobes, and is announced", () => {
  // The name is only blanks, which counts as having no name in the event below. The wardrobe
  // passed in is not taken over.
  const id = production().addCharacter({
    name: "  ",
    source: "manual",
    sceneWardrobes: [{ id: "old", description: "coat" }],
  });
  production().addCharacter({ name: "ADA", scenes: [2] });
  expect(id).toMatch(/^char_\d{13}_[a-z0-9]+$/);
  expect(production().getCharacterById(id)).toMatchObject({
    source: "manual",
    scenes: [],
    sceneWardrobes: [],
  });
  expect(studio.events).toEqual([
    ["character_created_in_panel", { hasName: false }],
    ["character_created_in_panel", { hasName: true }],
  ]);
});

test("a location is a set only when it is said to be", () => {
  // An isSet that is undefined must be stored as false, not left open.
  const street = production().addLocation({ name: "STREET", isSet: undefined });
  const stage = production().addLocation({ name: "STAGE", isSet: true });
  expect(production().getLocationById(street)).toMatchObject({
    isSet: false,
    scenes: [],
    referenceImages: [],
  });
  expect(production().getLocationById(stage)).toMatchObject({ isSet: true });
});

test("only the record that changed is stamped and replaced", () => {
  // A fixed clock makes the stamp exact: the records are made on the first of January and changed
  // on the second.
  vi.useFakeTimers({ now: new Date("2026-01-01T00:00:00Z") });
  const ada = production().addCharacter({ name: "ADA", age: "40" });
  const ben = production().addCharacter({ name: "BEN" });
  const before = production();

  vi.setSystemTime(new Date("2026-01-02T00:00:00Z"));
  // The empty scenes array is a new object but has the same content, so it must not count as a
  // change.
  production().updateCharacter(ada, { name: "ADA", scenes: [] });
  production().deleteCharacterWardrobe(ada, "none");
  // An unknown id is passed over without an error and without a new record.
  production().updateCharacter("nobody", { name: "X" });
  expect(production()).toBe(before);

  production().castActorToCharacter(ada, "actor-1");
  // Undefined in a patch removes the field altogether, whereas uncasting below leaves castActorId
  // in place as null.
  production().updateCharacter(ada, { age: undefined });
  expect(production().getCharacterById(ada)).toMatchObject({
    castActorId: "actor-1",
    updatedAt: "2026-01-02T00:00:00.000Z",
  });
  expect(production().getCharacterById(ada)).not.toHaveProperty("age");
  // The neighbour is still the same object, not a copy.
  expect(production().getCharacterById(ben)).toBe(before.characters[1]);
  production().uncastCharacter(ada);
  expect(production().getCharacterById(ada)?.castActorId).toBeNull();
});

test("a character's wardrobes are added, changed and removed one by one", () => {
  const ada = production().addCharacter({ name: "ADA" });
  production().addWardrobeToCharacter(ada, { description: "coat", scenes: [1] });
  production().addWardrobeToCharacter(ada, { description: "gown", scenes: [2] });
  // The wardrobes get their ids from the store, so the test has to read them back before it can
  // change one.
  const [coat, gown] = production().getCharacterById(ada)!.sceneWardrobes;
  // Only the description is patched: the scenes of the coat stay [1].
  production().updateCharacterWardrobe(ada, coat!.id, { description: "torn coat" });
  production().deleteCharacterWardrobe(ada, gown!.id);
  expect(production().getCharacterById(ada)?.sceneWardrobes).toEqual([
    { id: coat!.id, description: "torn coat", scenes: [1] },
  ]);
});

test("reading the script again replaces only the scenes that differ", () => {
  const scene = (number: number, location = "PIER"): SceneRecord => ({
    number,
    heading: `INT. ${location}`,
    location,
    intExt: "INT",
    position: number * 10,
  });
  production().setScenes([scene(1), scene(2), scene(3)]);
  const before = production();
  // New objects with equal content; the store must compare what is in them and keep its old
  // records.
  production().setScenes([scene(1), scene(2), scene(3)]);
  // No scene has the number 9, so nothing may change.
  production().updateScene(9, { directionNotes: "nobody hears this" });
  expect(production()).toBe(before);

  production().setScenes([scene(1), scene(2, "STATION"), scene(3)]);
  // The scene is found by its number, not by its index in the list.
  production().updateScene(3, { directionNotes: "slow" });
  expect(production().scenes[0]).toBe(before.scenes[0]);
  expect(production().scenes.map(({ location, directionNotes }) => [location, directionNotes])).toEqual([
    ["PIER", undefined],
    ["STATION", undefined],
    ["PIER", "slow"],
  ]);
});

test("a film starts with five shot types", () => {
  const id = production().addShot({ name: "CRANE SHOT", fromScript: true });
  // The default shots have fixed ids and can be deleted like others; the added shot stands after
  // them.
  production().deleteShot("shot_default_1");
  expect(production().shots.map((shot) => shot.id)).toEqual([
    "shot_default_2",
    "shot_default_3",
    "shot_default_4",
    "shot_default_5",
    id,
  ]);
  // Clearing brings back all five defaults, also the deleted one, and drops the added CRANE SHOT.
  production().clearProduction();
  expect(production().shots.map((shot) => shot.name)).toEqual([
    "WIDE SHOT",
    "CLOSE UP",
    "MEDIUM SHOT",
    "OVER THE SHOULDER",
    "DUTCH ANGLE",
  ]);
});
