import { afterAll, beforeEach, expect, test, vi } from "vitest";
import type { CharacterRecord } from "../../../common/production.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { useCastStore } from "../../stores/cast.ts";
import { projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { creationAt, creationsAt, endCreation } from "../create/creation.ts";
import { createActor } from "./actors-tab.tsx";
import { useBoard } from "./board.ts";
import {
  centerOf,
  coverCenter,
  leaveRole,
  openRole,
  setCenterState,
  uncoverCenter,
  useCastModeMemory,
} from "./cast-mode-memory.ts";
import { loadCastCenterState } from "./center-state.ts";
import { closeVitals, openCharacterActor, yearsIn } from "./character-actor.ts";
import { importActor } from "./import-actor.ts";

let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  studio = openFakeWindow();
  useCastStore.setState({ actors: [], castAssignments: [] });
});
afterAll(() => vi.unstubAllGlobals());

test("after a restart only a loaded scene comes back, and into no other film", () => {
  const scene = { type: "sceneLoaded", sceneNumber: 7, initialAuditionId: "a" } as const;
  const nothing = { centerState: { type: "empty" }, film: null };
  const center = () => centerOf(useCastModeMemory.getState());
  const { beginFilm } = useProjectStore.getState();
  beginFilm("Harbour", "/films/Harbour.qvtr");
  setCenterState(scene);
  expect(loadCastCenterState()).toEqual({ centerState: scene, film: projectToken() });
  coverCenter({ type: "createActor" });
  coverCenter({ type: "actorProfile", actorId: "ada" });
  expect([center(), loadCastCenterState()]).toEqual([
    { type: "actorProfile", actorId: "ada", previousState: scene },
    nothing,
  ]);
  uncoverCenter();
  expect(center()).toEqual(scene);
  openRole("mara");
  openRole("tomas");
  leaveRole();
  expect(center()).toEqual(scene);

  beginFilm("Fog", "/films/Fog.qvtr");
  expect(center()).toEqual({ type: "empty" });
  for (const kept of ["{", "null", '{"type":"createActor"}', '{"type":"sceneLoaded","sceneNumber":"7"}']) {
    studio.localStorage.setItem("qvtr_cast_centerState", kept);
    expect(loadCastCenterState()).toEqual(nothing);
  }
});

test("a press on a character opens who plays them, and makes an actor only where nobody does", () => {
  const { addCharacter, getCharacterById, deleteCharacter } = useProductionStore.getState();
  const id = addCharacter({ name: "NORA", age: " 30s", hairColor: "red" });
  const press = () => openCharacterActor(getCharacterById(id) as CharacterRecord);
  press();
  const [made] = useCastStore.getState().actors;
  expect(made).toMatchObject({ name: "NORA", age: 30, gender: "male", hairColor: "red", build: "" });
  expect(useBoard.getState().vitalsActorId).toBe(made!.id);
  expect(useCastStore.getState().whoPlays("NORA")).toBeUndefined();
  press();
  expect(useCastStore.getState().actors).toHaveLength(1);

  useCastStore.setState({ actors: [made!, { id: "ada", name: "Ada" }] });
  useCastStore.getState().assignActorToCharacter("NORA", "ada");
  press();
  expect(useBoard.getState().vitalsActorId).toBe("ada");
  deleteCharacter(id);

  // A look at somebody of whom nothing is known leaves nobody behind.
  const stranger = addCharacter({ name: "WAITER" });
  const present = useCastStore.getState().actors;
  openCharacterActor(getCharacterById(stranger) as CharacterRecord);
  expect(useCastStore.getState().actors).toHaveLength(present.length + 1);
  closeVitals();
  expect(useCastStore.getState().actors).toEqual(present);
  deleteCharacter(stranger);
  expect(["", undefined, "thirty", "45 or so"].map(yearsIn)).toEqual([0, 0, undefined, 45]);
});

test("whoever was finished while another room was open leaves the next actor their place", () => {
  const random = creationAt("board", { method: "random" });
  random.screen.setState({ isOpen: true, storedActorId: "kaya" });
  const unfinished = creationAt("board", { method: "ai-generate" });
  unfinished.builder.setState({ name: "Isla" });
  createActor();
  expect(centerOf(useCastModeMemory.getState())).toMatchObject({ type: "createActor" });
  expect(creationsAt("board").map(({ method }) => method)).toEqual(["ai-generate"]);
  endCreation(unfinished);
  uncoverCenter();
});

test("an imported actor can be shown at once", async () => {
  const time = "2026-03-14T15:09:26.535Z";
  const actor = { id: "old", name: "Ada", createdAt: time, auditions: [{ id: "a", createdAt: time }] };
  studio.answers["actor:import-zip"] = { success: true, actor };
  await importActor();
  const [ada] = useCastStore.getState().actors;
  expect(ada).toMatchObject({ name: "Ada", source: "custom", auditions: [{ createdAt: new Date(time) }] });
  expect(ada!.id).toMatch(/^actor-custom-\d+$/);
  studio.answers["actor:import-zip"] = { success: false, canceled: true };
  await importActor();
  expect(useCastStore.getState().actors).toHaveLength(1);
});
