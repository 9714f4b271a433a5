import { diceOf } from "../media/dice.ts";
import { exchanges, manners, notNames, pauses, places, roles, times } from "./phrases.ts";

export interface ScriptLine {
  type: "scene-heading" | "action" | "character" | "parenthetical" | "dialogue";
  text: string;
}

/** Writes a scene of about this length from an idea, or goes on with the script it is given. What the idea tells is
 *  in it: the place, the people, its own words as action and everything it has in quotation marks as dialogue. */
export function writeScene({
  idea = "",
  script = "",
  seconds = 15,
}: {
  idea?: string;
  script?: string;
  seconds?: number;
}): ScriptLine[] {
  const dice = diceOf(`${idea}|${script}`);
  const told = idea.replace(/\s+/g, " ").trim();
  const quoted = [...told.matchAll(/["“]([^"”]+)["”]/g)].map((match) => match[1]!);
  const [first, second] = peopleOf(told, script);
  const lines: ScriptLine[] = [];

  if (!script.trim()) lines.push({ type: "scene-heading", text: headingOf(told) });
  lines.push({ type: "action", text: told.replace(/[\p{L}\d]$/u, "$&.") || dice.pick(pauses) });

  // A line and its answer take about six seconds on the screen.
  const unused = [...exchanges];
  for (let left = Math.min(30, Math.max(1, Math.round(seconds / 6))); left > 0; left--) {
    if (unused.length === 0) unused.push(...exchanges);
    const [line, answer] = unused.splice(dice.whole(0, unused.length - 1), 1)[0]!;
    lines.push({ type: "character", text: first });
    if (dice.chance(0.2)) lines.push({ type: "parenthetical", text: `(${dice.pick(manners)})` });
    lines.push({ type: "dialogue", text: quoted.shift() ?? line });
    lines.push({ type: "character", text: second }, { type: "dialogue", text: quoted.shift() ?? answer });
    if (left % 4 === 1) lines.push({ type: "action", text: dice.pick(pauses) });
  }
  return lines;
}

function headingOf(idea: string): string {
  const words = idea.toLowerCase();
  const place = places.find(([about]) => about.test(words))?.[1] ?? "INT. ROOM";
  const time = times.find(([about]) => about.test(words))?.[1] ?? "DAY";
  return `${place} - ${time}`;
}

/** Two people: named in the idea, speaking in the script so far, or meant by what they are. */
function peopleOf(idea: string, script: string): [string, string] {
  const named = (idea.match(/\b\p{Lu}\p{Ll}+\b/gu) ?? []).filter((word) => !notNames.has(word));
  const cues = (script.match(/^[ \t]*\p{Lu}[\p{Lu}\d .'-]*(?=\s*(?:\([^)]*\))?\s*$)/gmu) ?? []).filter(
    (cue) => !/^\s*(INT|EXT|I\/E|FADE|CUT|DISSOLVE|SMASH|THE END)\b/.test(cue),
  );
  const meant = idea.match(roles) ?? [];
  const people = new Set(
    [...named, ...cues.reverse(), ...meant, "Mara", "Jonah"].map((name) => name.trim().toUpperCase()),
  );
  return [...people].slice(0, 2) as [string, string];
}
