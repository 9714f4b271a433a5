import { describe, expect, it } from "vitest";
import type { CharacterRecord, LocationRecord, SceneRecord } from "../production.ts";
import { numberBlocks } from "./blocks.ts";
import { deriveLocations, deriveScenes } from "./breakdown.ts";

const heading = (text: string) => ({ type: "scene_heading", text }) as const;
const action = (text: string) => ({ type: "action", text }) as const;
const cue = (text: string) => ({ type: "character", text }) as const;

const character = (id: string, name: string, scenes: number[] = []) =>
  ({ id, name, scenes }) as CharacterRecord;

const three = numberBlocks([
  heading("INT. BAR - NIGHT"),
  cue("NORA (V.O.)"),
  heading("EXT. QUAY - DAWN"),
  action("Sam waits."),
  heading("INT. CAR - LATER"),
]);

function stored(): { scenes: SceneRecord[]; characters: CharacterRecord[] } {
  const characters = [character("n", "NORA"), character("s", "SAM")];
  const { scenes, characters: lists } = deriveScenes(three, { scenes: [], characters });
  return {
    scenes: scenes!,
    characters: characters.map((one) => ({ ...one, ...lists.find((list) => list.id === one.id) })),
  };
}

describe("scenes and who is in them", () => {
  it("links speakers and people who are mentioned", () => {
    const { scenes, characters } = stored();
    expect(scenes.map(({ number, location, characterIds }) => [number, location, characterIds])).toEqual([
      [1, "BAR", ["n"]],
      [2, "QUAY", ["s"]],
      [3, "CAR", []],
    ]);
    expect(characters.map((one) => one.scenes)).toEqual([[1], [2]]);
  });

  it("changes nothing when only the text between the headings moved them", () => {
    const before = stored();
    const longer = numberBlocks([action("Black."), ...three]);
    expect(deriveScenes(longer, before)).toEqual({ scenes: null, characters: [] });
  });

  it("keeps what others put on a scene, and links until the scene is gone", () => {
    const before = stored();
    before.scenes[1] = { ...before.scenes[1]!, locationNotes: "Fog machine", characterIds: ["s", "n"] };
    before.characters[0]!.scenes = [1, 3, 7];
    const without = numberBlocks([three[0]!, three[1]!, three[4]!]);
    const { scenes, characters } = deriveScenes(without, before);
    expect(scenes![0]).toBe(before.scenes[0]);
    expect(scenes).toHaveLength(2);
    expect(scenes![1]).toMatchObject({
      number: 2,
      heading: "INT. CAR - LATER",
      locationNotes: "Fog machine",
      characterIds: ["s", "n"],
    });
    expect(characters).toEqual([{ id: "n", scenes: [1, 2] }]);
  });

  it("lets a known scene follow its heading while it is corrected, and a new one wait", () => {
    const before = stored();
    const correcting = numberBlocks([...three.slice(0, 2), heading("EXT. HARB"), ...three.slice(3)]);
    const corrected = deriveScenes(correcting, before, 2).scenes!;
    expect(corrected[1]).toMatchObject({ heading: "EXT. HARB", location: "QUAY", characterIds: ["s"] });
    expect(corrected[1]).not.toHaveProperty("timeOfDay");
    expect(deriveScenes(correcting, before).scenes![1]!.location).toBe("HARB");

    const adding = numberBlocks([...three, heading("INT. KIT")]);
    expect(deriveScenes(adding, before, 4).scenes).toBeNull();
    expect(deriveScenes(adding, before).scenes).toHaveLength(4);
  });
});

describe("locations", () => {
  const bar = { id: "l", name: "Bar", scenes: [1] } as LocationRecord;

  it("adds places, and updates the scenes of known ones only where they differ", () => {
    const { scenes } = stored();
    expect(deriveLocations(scenes, [bar])).toEqual({
      locations: [],
      newLocations: [
        { name: "QUAY", scenes: [2] },
        { name: "CAR", scenes: [3] },
      ],
    });
    const again = scenes.map((scene) => ({ ...scene, location: "BAR" }));
    expect(deriveLocations(again, [bar]).locations).toEqual([{ id: "l", scenes: [1, 2, 3] }]);
  });

  it("makes none of a heading under the cursor or one without a point", () => {
    const one = deriveScenes(numberBlocks([heading("INT KITCHEN")]), { scenes: [], characters: [] }).scenes!;
    expect(deriveLocations(one, []).newLocations).toEqual([]);
    expect(deriveLocations(stored().scenes.slice(0, 1), [], 1).newLocations).toEqual([]);
  });
});
