import type { CharacterDialogue, DialogueLine } from "../../../common/direct/dialogue.ts";

/** The spoken lines of a scene that comes as text: cues in capitals, each followed by what the character says.
 *  A speaker keeps the floor until the next cue, so a plain line of action is taken for speech too. */
export function parseDialogue(sceneText: string): DialogueLine[] {
  const scriptLines = sceneText.split("\n");
  const lines: DialogueLine[] = [];
  let speaker: string | undefined;
  for (const scriptLine of scriptLines) {
    const text = scriptLine.replace(narrationMark, "").trim();
    if (text === "" || notSpoken.test(text)) continue;
    if (isCue(text)) speaker = text;
    else if (speaker) lines.push({ characterName: speaker, text, orderIndex: lines.length });
  }

  console.log(
    `[dialogue-parser] Parsed ${lines.length} dialogue lines from ${scriptLines.length} script lines`,
  );
  const speakers = new Set(lines.map(({ characterName }) => characterName));
  if (speakers.size) console.log(`[dialogue-parser] Speakers: ${[...speakers].join(", ")}`);
  return lines;
}

/** Stands behind a "(V.O.)" for the planners. */
const narrationMark = /\[NARRATION\b[^\]]*\]/;

/** Scene headings, parentheticals, and the elements that the planners get with their type in front. */
const notSpoken =
  /^(?:INT\.|EXT\.|INT\/EXT\.|I\/E\.|\(.*\)$|\[(?:ACTION|GENERAL|SHOT|DIRECTION|TRANSITION):)/i;

function isCue(text: string): boolean {
  return text.length <= 40 && cue.test(text) && !text.includes("  ");
}

/** Capitals of any script. */
const cue = /^\p{Lu}[\p{Lu}\p{M}\p{N} \-'’.]*[\p{Lu}\p{M}\p{N} \-'’]$/u;

/** Gives each speaker the voice that stands under exactly that name. */
export function groupDialogueByCharacter(
  lines: DialogueLine[],
  voiceIds: ReadonlyMap<string, string>,
): CharacterDialogue[] {
  return [...Map.groupBy(lines, ({ characterName }) => characterName)].map(([characterName, spoken]) => ({
    characterName,
    voiceId: voiceIds.get(characterName),
    lines: spoken,
  }));
}
