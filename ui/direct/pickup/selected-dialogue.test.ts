import { expect, test } from "vitest";
import { selectedDialogue } from "./selected-dialogue.ts";

test("in a marked passage everybody speaks, however their names are written", () => {
  const passage = `He lets it ring.

DR. O'NEIL
Yes?

GUARD #2 (O.S.)
(knocks)
Open up.

NORA
Don't.

[Dr. Müller-O’Hara: We're closed.]`;
  const lines = selectedDialogue(passage, ["Dr. O'Neil", "GUARD #2"]);
  expect(lines.map((line) => [line.characterName, line.text, line.isVoiceOver ?? false])).toEqual([
    ["DR. O'NEIL", "Yes?", false],
    ["GUARD #2", "Open up.", true],
    ["NORA", "Don't.", false],
    ["DR. MÜLLER-O’HARA", "We're closed.", false],
  ]);
});
