import { expect, test } from "vitest";
import { looksOfRole } from "./continuity.ts";

test("a role wears its own looks, and none that was made for another actor", () => {
  const coat = { wardrobeDescription: "Grey coat" };
  const onAnna = { bodyShot: "/anna.png", actorId: "actor-anna" };
  const scene = { characters: { "char-nora": coat, "actor-anna": onAnna } };
  const nora = { characterId: "char-nora", actorId: "actor-anna" };
  expect(looksOfRole(scene, nora)).toEqual([coat, onAnna]);
  const recast = { characters: { "char-nora": onAnna } };
  expect(looksOfRole(recast, { ...nora, actorId: "actor-eve" })).toEqual([]);
  expect(looksOfRole(recast, { ...nora, actorId: null })).toEqual([]);
  expect(looksOfRole(undefined, nora)).toEqual([]);

  // A face from before anybody was cast.
  const uncast = { characters: { "char-nora": { bodyShot: "/nora.png", actorId: null } } };
  expect(looksOfRole(uncast, nora)).toEqual([]);
  expect(looksOfRole(uncast, { characterId: "char-nora" })).toHaveLength(1);
});
