import { expect, test } from "vitest";
import type { SceneContinuityRecord } from "../continuity.ts";
import { withoutFormerCast, withRenamedRole } from "./learned-cast.ts";

test("what is known of a scene's clothes holds until the scene is another one, and not only spelled anew", () => {
  const characterWardrobe = { "O’NEIL": "A coat." };
  const speech = "I *love* you (beat) I think.";
  const learned = { sceneHeading: "int. bar - night", sceneText: `INT. BAR - NIGHT\nO'NEIL\n${speech}` };
  const record = {
    characterWardrobe,
    castLearnedFrom: { ...learned, characterNames: ["O’NEIL"], learnedAt: "" },
  };
  const known = (changes: Partial<typeof learned>) =>
    withoutFormerCast(record, { ...learned, ...changes }).characterWardrobe;
  expect(known({ sceneHeading: "INT. BAR - NIGHT" })).toBe(characterWardrobe);
  expect(known({ sceneText: learned.sceneText.replace("'", "’") })).toBe(characterWardrobe);
  const asNow = learned.sceneText.replace(
    speech,
    "(beat) [NARRATION — audio only, no on-screen speaker needed]\nI love you … I think.",
  );
  expect(known({ sceneText: asNow })).toBe(characterWardrobe);
  expect(known({ sceneHeading: "INT. BAR - DAY" })).toBeUndefined();
  expect(known({ sceneText: `${learned.sceneText}\nNow.` })).toBeUndefined();
});

test("clothes of which a stored film doesn't rightly say where they come from are no trouble", () => {
  for (const castLearnedFrom of [
    undefined,
    null,
    {},
    { characterNames: "ANN" },
    { characterNames: ["ANN"] },
  ]) {
    const record = { characterWardrobe: { ANN: "Red coat" }, castLearnedFrom } as SceneContinuityRecord;
    expect(withRenamedRole(record, "Ann", "Ada")).toEqual({
      ...record,
      characterWardrobe: { ADA: "Red coat" },
    });
    // The oldest films say nothing at all, and theirs are kept.
    const present = withoutFormerCast(record, { sceneHeading: "", sceneText: "" });
    expect(present).toEqual(castLearnedFrom ? {} : record);
  }
});
