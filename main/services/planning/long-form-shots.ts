import type { DialogueLine } from "../../../common/direct/dialogue.ts";
import type { ScriptBlockRef } from "../../../common/direct/request.ts";
import { usualMaxChunks } from "../../../common/plans.ts";
import { dialogueCue, quotedLine } from "../../../common/spoken-lines.ts";
import { counted } from "../../../common/words.ts";
import { maxSeconds, maxShots, minShotSeconds } from "../kling/limits.ts";
import type { ScenePlanningInput } from "./planning-input.ts";
import { between, directionRows, numbered, shotRow } from "./scripted-shots.ts";

export interface SceneLength {
  /** How many chunks the user wants. */
  maxChunks?: number;
  /** Seconds that the whole scene may last. */
  target?: number;
}

/** Which shots the planner has to film: the script's own, else the user's list, else whatever the script's directions
 *  suggest. */
export function shotSection(
  input: ScenePlanningInput,
  length: SceneLength,
): { text: string; warnings: string[] } {
  const { scriptShots = [], shotDescriptions = [], scriptDirections = [] } = input;
  if (scriptShots.length > 0) return scriptedShots(scriptShots, input, length);
  if (shotDescriptions.length > 0) {
    return {
      text: `━━ SHOT LIST (use as the shot guide, in order) ━━\n${numbered(shotDescriptions)}`,
      warnings: [],
    };
  }
  const notes = scriptDirections.map(({ text }) => `- ${quotedLine(text)}`);
  return {
    text: notes.length > 0 ? ["━━ DIRECTION NOTES FROM SCRIPT ━━", ...notes].join("\n") : "",
    warnings: [],
  };
}

/** Each shot with the directions that lead up to it and the lines that are spoken in it. What the scene has no time
 *  for is folded into the last shot that it has time for. */
function scriptedShots(all: ScriptBlockRef[], input: ScenePlanningInput, length: SceneLength) {
  const { scriptDirections: directions = [], dialogueLines = [] } = input;
  const { maxChunks, target = maxSeconds } = length;
  const most = (maxChunks || usualMaxChunks) * maxShots;
  const capacity = Math.max(1, Math.min(most, Math.floor(target / minShotSeconds)));
  const shots = all.slice(0, capacity);
  const surplus = all.slice(capacity);

  const placed = dialogueLines.filter(isPlaced);
  const rows = shots.flatMap((shot, i) => [
    ...directionRows(between(directions, shots[i - 1]?.blockIndex, shot.blockIndex), `shot ${i + 1}`),
    shotRow(shot, i + 1),
    ...between(placed, i === 0 ? undefined : shot.blockIndex, shots[i + 1]?.blockIndex).map(
      (line) => `  [DIALOGUE in SHOT ${i + 1} — include VERBATIM]: ${cueOf(line)}`,
    ),
  ]);
  const text = [
    "━━ SCRIPT SHOTS — YOUR PRIMARY INSTRUCTIONS ━━",
    `Produce exactly the ${counted(shots.length, "shot")} below, in this order, spread over the ${maxChunks ? counted(maxChunks, "chunk") : "required chunks"}, with at most ${maxShots} shots and ${maxSeconds}s in a chunk. Add nothing, combine nothing, drop nothing, reorder nothing.`,
    dialogueLines.length > 0 && dialogueRule,
    ...rows,
    ...directionRows(between(directions, shots.at(-1)!.blockIndex), `shot ${shots.length}`),
    ...linesWithoutShot(dialogueLines.filter((line) => !isPlaced(line))),
    surplus.length > 0 &&
      `[FOLD INTO SHOT ${capacity} — the ${target}s duration is too short for these as separate shots]: ${surplus.map(({ text }) => quotedLine(text)).join(", ")}`,
  ];
  console.log(
    `${tag} SCRIPT SHOTS directive: ${shots.length} shot(s) (of ${all.length}), ${directions.length} direction(s), capacity ${capacity} for ${target}s`,
  );

  const warnings: string[] = [];
  if (surplus.length > 0) {
    const warning = `This scene has ${all.length} scripted shots, but ${target}s only fits ${capacity} as separate shots (≥${minShotSeconds}s each). The last ${surplus.length} were merged into the final shot — increase the scene duration to render them as their own shots.`;
    console.warn(`${tag} SHOT SURPLUS — ${warning}`);
    warnings.push(warning);
  }
  return { text: text.filter(Boolean).join("\n"), warnings };
}

const tag = "[scene-planner/long-form]";

const dialogueRule = `Every dialogue line given below must appear verbatim, in dialogue form. Dialogue is never dropped to save time: action beats shrink to ${minShotSeconds}s instead. When the lines of two speakers fall in one scripted shot, split its coverage into consecutive shots, one speaker each. That is the only addition allowed.`;

function isPlaced(line: DialogueLine): line is DialogueLine & { blockIndex: number } {
  return typeof line.blockIndex === "number";
}

function cueOf({ characterName, text, isVoiceOver }: DialogueLine): string {
  return dialogueCue(isVoiceOver ? "V.O." : characterName, text);
}

/** Lines that came without their place in the script. */
function linesWithoutShot(lines: DialogueLine[]): string[] {
  if (lines.length === 0) return [];
  console.warn(
    `${tag} ${lines.length} dialogue line(s) arrived WITHOUT blockIndex — cannot pair to scripted shots deterministically; appending as an ordered VERBATIM block. Fix the caller.`,
  );
  return [
    "DIALOGUE WITHOUT A SHOT — include every line VERBATIM and in this order, in the shots that fit best:",
    ...lines
      .toSorted((one, other) => (one.orderIndex ?? 0) - (other.orderIndex ?? 0))
      .map((line) => `  ${cueOf(line)}`),
  ];
}
