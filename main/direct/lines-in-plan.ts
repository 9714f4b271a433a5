import type { DialogueLine } from "../../common/direct/dialogue.ts";
import { cuesIn, readCue } from "../../common/spoken-lines.ts";

/** Where a plan has the lines of a scene spoken. */
export interface SpokenPlan {
  /** What each cue speaks, shot by shot and in the order of its prompt. */
  cues: DialogueLine[][][];
  /** In the order in which they came. */
  missing: DialogueLine[];
}

/** Finds each line in the prompts of a plan. Each cue answers for one line, so two "Yes." need two; only where a planner
 *  drew lines together it answers for all that it holds. */
export function findLines(lines: DialogueLine[], prompts: string[]): SpokenPlan {
  const shots = prompts.map((prompt) =>
    cuesIn(prompt).map((cue): Cue => {
      const { speaker, text } = readCue(cue);
      return { speaker, left: wordsOf(text), lines: [] };
    }),
  );
  const cues = shots.flat();
  const spoken = lines.filter(({ text }) => wordsOf(text).trim());
  const found = new Set<DialogueLine>();
  // The best matches and the longest lines first, or a "No." would be found in somebody else's "No way."
  for (const fits of [isWholeLineOf, isWhole, isPart]) {
    for (const line of spoken.toSorted((one, other) => other.text.length - one.text.length)) {
      const cue = found.has(line) ? undefined : cues.find((cue) => fits(cue, line));
      if (!cue) continue;
      cue.lines.push(line);
      // What is left of it would be taken for somebody's short answer.
      const whole = wordsOf(line.text);
      cue.left = cue.left.replace(cue.left.includes(whole) ? whole : beginningOf(line), " ");
      found.add(line);
    }
  }
  return {
    cues: shots.map((shot) => shot.map((cue) => cue.lines)),
    missing: spoken.filter((line) => !found.has(line)),
  };
}

/** The lines of each shot, in the order in which they are heard. One that no prompt speaks follows the line ahead of it. */
export function linesOfShots<Line extends DialogueLine>(lines: Line[], prompts: string[]): Line[][] {
  const inScript = lines.toSorted((one, other) => one.orderIndex - other.orderIndex);
  const { cues } = findLines(inScript, prompts);
  const shots = cues.map((shot) =>
    shot.flatMap((spoken) => inScript.filter((line) => spoken.includes(line))),
  );
  for (const [i, line] of inScript.entries()) {
    if (shots.some((shot) => shot.includes(line))) continue;
    const ahead = inScript[i - 1];
    const shot = shots.find((shot) => ahead && shot.includes(ahead)) ?? shots[0];
    shot?.splice(ahead ? shot.indexOf(ahead) + 1 : 0, 0, line);
  }
  return shots;
}

interface Cue {
  /** Null for a narration. */
  speaker: string | null;
  /** The words that no line has claimed yet. */
  left: string;
  lines: DialogueLine[];
}

const isWholeLineOf = (cue: Cue, line: DialogueLine) => isWhole(cue, line) && speaks(cue, line);
const isWhole = (cue: Cue, { text }: DialogueLine) => cue.left === wordsOf(text);
const isPart = (cue: Cue, line: DialogueLine) => cue.left.includes(beginningOf(line));

function speaks({ speaker }: Cue, { characterName, isVoiceOver }: DialogueLine): boolean {
  if (isVoiceOver && speaker === null) return true;
  return speaker === characterName.trim().toUpperCase();
}

/** By which a line is known: planners change the end of a long one. */
function beginningOf({ text }: DialogueLine): string {
  const words = wordsOf(text);
  return words.length > longestKey ? words.slice(0, longestKey) : words;
}

const longestKey = 30;

/** The words alone, with a space on either side: script and planner differ in their quotes, dashes, capitals and spaces. */
function wordsOf(text: string): string {
  return ` ${(text.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).join(" ")} `;
}
