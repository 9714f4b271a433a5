import { expect, test } from "vitest";
import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { saidIn } from "./marked-passage.ts";

test("in a marked passage only speeches are spoken, whatever is written in capitals", () => {
  const passage: SceneElement[] = [
    { type: "character", text: "Dr. O'Neil (O.S.)" },
    { type: "parenthetical", text: "knocks" },
    { type: "dialogue", text: "Open up." },
    { type: "action", text: "CLOSE ON THE DOOR" },
    { type: "action", text: "It gives way." },
    { type: "action", text: "[Dr. Müller-O’Hara: We're closed.]" },
  ];
  expect(saidIn(passage).map((line) => [line.characterName, line.text, line.isVoiceOver])).toEqual([
    ["DR. O'NEIL", "Open up.", true],
    ["DR. MÜLLER-O’HARA", "We're closed.", false],
  ]);
});
