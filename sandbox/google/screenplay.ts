/*
 * Writes screenplay text for two kinds of request: a script from a description, and further scenes
 * for a script. A request that carries a reference script gets that script back with a camera or
 * light sentence behind its action rows; otherwise writeScene supplies typed lines, which are laid
 * out as plain text. Which rows count as action depends on the rows above them, so they are walked
 * from top to bottom.
 */
import { diceOf } from "../media/dice.ts";
import { writeScene } from "../writing/scene.ts";
import { sentences } from "./briefs.ts";
import type { Question } from "./question.ts";

/** The same script, with more to see in its action. Headings, names and every spoken word stay as they are. */
export function enrichScript(script: string): string {
  const dice = diceOf(script);
  let speaking = false;
  const rows = script
    .trim()
    .split("\n")
    .map((row) => {
      const text = row.trim();
      if (!text) {
        // A blank row ends the speech, so action below it gets details again.
        speaking = false;
        return row;
      }
      if (isCue(text)) speaking = true;
      // The cue test runs first, so the cue row itself already counts as speech here. Rows without
      // a lowercase Latin letter, such as "FADE OUT.", pass unchanged too.
      if (speaking || isHeading(text) || /^[>@.!=#~(]/.test(text) || !/[a-z]/.test(text)) return row;
      // "She waits" becomes "She waits." plus a detail; a row ending in . ! ? or a closing quote
      // gets no second mark.
      return `${row.trimEnd().replace(/([^.!?"”])$/, "$1.")} ${dice.pick(details)}`;
    });
  return rows.join("\n");
}

const isHeading = (text: string) => /^(INT|EXT|I\/E)\b/i.test(text);
/**
 * Accepts "NORA (O.S.)". The last test refuses "FADE OUT.", which would otherwise pass for a
 * speaker.
 */
const isCue = (text: string) =>
  /^[A-Z][A-Z\d .'-]{1,38}(\s*\([^)]*\))?$/.test(text) && !isHeading(text) && !/[.:]$/.test(text);

const details = [
  "In a slow push-in, warm lamplight picks out the texture of skin and cloth.",
  "The camera holds wide while cool light from the window falls across the floor.",
  "A shallow close shot catches the fingers as they tighten, then let go.",
  "From a low angle, long shadows cross the wall behind them.",
  "The frame drifts sideways past blurred foreground shapes and settles on the eyes.",
];

export function writeScreenplay({ said }: Question): string {
  const [, description = "", rest = ""] =
    said.match(/^(?:Write a|Rewrite this) screenplay: ([^\n]*)\n?([\s\S]*)$/) ?? [];
  const existing = rest.split("Existing script to use as reference:")[1]?.trim();
  if (!existing) return fountain(description, "", 45);
  const [heading = "", ...body] = enrichScript(existing).split("\n");
  // The description goes in after the enrichment, so it gets no detail of its own.
  return isHeading(heading)
    ? [heading, "", sentences(description), ...body].join("\n")
    : `${heading}\n${body.join("\n")}`;
}

export function addScenes({ said }: Question): string {
  const [before = "", description = ""] = said.split("NEW SCENES TO ADD:");
  const script = before.replace(/^.*do not repeat any of this\):/s, "").trim();
  return fountain(description.trim(), script, 30);
}

function fountain(idea: string, script: string, seconds: number): string {
  const lines = writeScene({ idea, script, seconds });
  // If the scene opens without a heading, the first line of one written without the earlier script
  // goes on top.
  if (lines[0]?.type !== "scene-heading") lines.unshift(...writeScene({ idea, seconds }).slice(0, 1));
  // Within a speech the rows follow each other directly; everything else is set apart.
  return lines
    .map(({ type, text }, i) =>
      i === 0 || type === "dialogue" || type === "parenthetical" ? text : `\n${text}`,
    )
    .join("\n");
}
