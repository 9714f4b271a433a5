import type { AdScriptRequest } from "../../bridge/contracts/assistant.ts";
import type { Studio } from "../studio.ts";
import { filmReport } from "./film-report.ts";
import type { Stream } from "./stream.ts";

const config = { temperature: 0.7 };

/** A whole screenplay, new or made of the one that is there. */
export async function wholeScript(
  studio: Studio,
  { description = "", existingScript = "" }: AdScriptRequest,
): Promise<Stream["question"]> {
  const prompt = existingScript
    ? `Rewrite this screenplay: ${description}\n\nExisting script to use as reference:\n${existingScript}`
    : `Write a screenplay: ${description}\n\nProject context:\n${await filmReport(studio)}`;
  return { prompt, system: wholeInstruction, config };
}

/** Only what comes after the script that is there. */
export function newScenes({ description = "", existingScript = "" }: AdScriptRequest): Stream["question"] {
  return {
    prompt: `EXISTING SCRIPT (do not repeat any of this):\n${existingScript}\n\nNEW SCENES TO ADD:\n${description}`,
    system: newScenesInstruction,
    config,
  };
}

const format = `FOUNTAIN FORMAT
- A blank line before every scene heading (INT./EXT.), every action block and every character's name.
- Dialogue and parentheticals directly below the name, without a blank line; a blank line after the last line of dialogue.
- Character names in capitals, without a colon or a dash.
- Answer with the screenplay only: no preamble, no explanation, no Markdown.`;

const wholeInstruction = `You are a professional screenplay writer. Write a complete screenplay in Fountain plain text.

${format}

INT. KITCHEN - NIGHT

Rain beats against the window. A kettle begins to whistle.

NORA
(quietly)
You came.

He takes off his hat and doesn't sit down.

DIALOGUE
- A dialogue block holds only words that are spoken: no action, stage direction, sound effect, thought or description.
- Inner monologue is V.O., and sparing. Sound effects belong into action lines.
- Parentheticals are rare: one word or a short phrase.
- For a pause cut to an action line, then repeat the character's name.

CRAFT
- Every scene has a goal, a conflict and an outcome.
- Action lines show only what the camera sees, and they move the story.
- Dialogue is tactics. Nothing on the nose: what matters lies under the words.
- Cut a scene at its highest tension.
- The tone is tight, cold and precise, observed from a distance, without an ounce of fat.`;

const newScenesInstruction = `You are a screenplay writer who adds new scenes to an existing script. Write only the scenes that are asked for. Never rewrite, repeat or include anything that the given script already has.

${format}

INT. KITCHEN - NIGHT

Rain beats against the window.

NORA
(quietly)
You came.

DIALOGUE
- Only words that are spoken: no action, stage direction, sound effect or description. Parentheticals are rare and short.

CRAFT
- Goal, conflict and outcome in every scene. Only what the camera sees. Dialogue is tactics, nothing on the nose. Cut at the highest tension.`;
