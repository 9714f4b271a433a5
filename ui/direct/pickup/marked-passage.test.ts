/*
 * Checks how a marked part of a scene becomes spoken lines: which elements count as speech, and
 * who is named when the cue lies outside the marking.
 */
import { expect, test } from "vitest";
import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { passageOf, saidIn } from "./marked-passage.ts";

// The cue loses "(O.S.)", which makes the line a voice-over, and its name is put in capitals. An
// action in square brackets with a name and a colon counts as speech too.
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

test("a marked speech is said by whoever began it, also where it goes on below some action", () => {
  const scene: SceneElement[] = [
    { type: "character", text: "NORA" },
    { type: "dialogue", text: "Hello." },
    { type: "action", text: "She turns." },
    { type: "dialogue", text: "And goodbye." },
  ];
  // The second argument holds the marked text of each element in order, empty where nothing is
  // marked.
  const passage = passageOf(scene, ["", "", "She turns.", "goodbye."]);
  expect(saidIn(passage)).toMatchObject([{ characterName: "NORA", text: "goodbye." }]);
  expect(passageOf(scene, ["NORA", "", "", ""])).toEqual([]);
});
