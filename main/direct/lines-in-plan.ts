import type { CharacterDialogue, DialogueLine } from "../../common/direct/dialogue.ts";
import { nameOfRole, namesOfRoles } from "../../common/screenplay/names.ts";
import { cuesIn, readCue, speakersIn, withCuesAs } from "../../common/spoken-lines.ts";

/** Where a plan has the lines of a scene spoken. */
export interface SpokenPlan {
  /** What each cue speaks, shot by shot and in the order of its prompt. */
  cues: DialogueLine[][][];
  /** In the order in which they came. */
  missing: DialogueLine[];
}

/** Finds each line in the prompts of a plan. Each cue answers for one line, so two "Yes." need two; only where a planner
 *  drew lines together it answers for all that it holds. A line that was spread over several cues stands with each. */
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
  for (const cuesOf of [first(isWholeLineOf), first(isWhole), piecesOf, first(isPart)]) {
    for (const line of spoken.toSorted((one, other) => other.text.length - one.text.length)) {
      if (found.has(line)) continue;
      for (const cue of cuesOf(cues, line)) {
        cue.lines.push(line);
        // What is left of it would be taken for somebody's short answer.
        const said = [wordsOf(line.text), beginningOf(line)].find((words) => cue.left.includes(words));
        cue.left = said ? cue.left.replace(said, " ") : " ";
        found.add(line);
      }
    }
  }
  return {
    cues: shots.map((shot) => shot.map((cue) => cue.lines)),
    missing: spoken.filter((line) => !found.has(line)),
  };
}

/** Leaves out a line that a planner has said once too often, as where one clip goes on from another. */
export function withoutRepeats(prompts: string[], lines: DialogueLine[]): string[] {
  const { cues } = findLines(lines, prompts);
  const known = new Set(lines.map(({ text }) => wordsOf(text)));
  return prompts.map((prompt, shot) => {
    const spoken = cues[shot]!.values();
    return withCuesAs(prompt, (cue) => {
      const isNoLine = spoken.next().value?.length === 0;
      return isNoLine && known.has(wordsOf(readCue(cue).text)) ? "" : cue;
    });
  });
}

/** What a saved plan has said, in its order. Whoever it shows speaking says their line, also where the script has other
 *  words by now or gives them to somebody else. `cast` are the names that count: planners shorten some. */
export function linesOfPlan(prompts: string[], lines: DialogueLine[], cast: string[]): DialogueLine[] {
  const { cues } = findLines(lines, prompts);
  const marked = lines.filter(({ isVoiceOver }) => isVoiceOver);
  // Whoever is at the other end of a telephone is heard only, and not marked so.
  const seen = prompts.flatMap((prompt) => speakersIn(prompt));
  const heard = marked.length > 0 ? marked : lines.filter((line) => !seen.includes(nameOfRole(line)));
  const [narrator, ...others] = new Set(namesOfRoles(heard));
  const said = prompts.flatMap((prompt, shot) =>
    cuesIn(prompt).flatMap((cue, i): Omit<DialogueLine, "orderIndex">[] => {
      const { speaker, text } = readCue(cue);
      const written = cues[shot]![i]!;
      const isOthers = speaker && cast.includes(speaker) && !namesOfRoles(written).includes(speaker);
      if (written.length > 0 && !isOthers) return written;
      // A narration doesn't say whose it is.
      const characterName = speaker ?? (others.length === 0 && narrator);
      return characterName ? [{ characterName, text, isVoiceOver: !speaker }] : [];
    }),
  );
  // A line may go on in further shots.
  return [...new Set(said)].map((line, orderIndex) => ({ ...line, orderIndex }));
}

/** The lines of each shot, in the order in which they are heard. One that no prompt speaks follows the line ahead of it. */
export function linesOfShots<Line extends DialogueLine>(lines: Line[], prompts: string[]): Line[][] {
  const inScript = lines.toSorted((one, other) => one.orderIndex - other.orderIndex);
  const { cues } = findLines(inScript, prompts);
  const begun = new Set<Line>();
  const shots = cues.map((shot) =>
    shot.flatMap((spoken) => {
      const lines = inScript.filter((line) => spoken.includes(line) && !begun.has(line));
      for (const line of lines) begun.add(line);
      return lines;
    }),
  );
  for (const [i, line] of inScript.entries()) {
    if (shots.some((shot) => shot.includes(line))) continue;
    const ahead = inScript[i - 1];
    const shot = shots.find((shot) => ahead && shot.includes(ahead)) ?? shots[0];
    shot?.splice(ahead ? shot.indexOf(ahead) + 1 : 0, 0, line);
  }
  return shots;
}

/** A speech that goes on in further shots becomes several lines, so that each piece is heard while its shot is seen. */
export function inPieces(dialogue: CharacterDialogue[], prompts: string[]): CharacterDialogue[] {
  const { cues } = findLines(
    dialogue.flatMap(({ lines }) => lines),
    prompts,
  );
  const spoken = prompts.flatMap((prompt, shot) =>
    cuesIn(prompt).map((cue, i) => ({ text: readCue(cue).text, lines: cues[shot]![i]! })),
  );
  const heardAs = (line: DialogueLine) => {
    const own = spoken.filter(({ lines }) => lines.length === 1 && lines[0] === line);
    if (own.length < 2) return [line];
    return own.map(({ text }, i) => ({ ...line, text, orderIndex: line.orderIndex + i / own.length }));
  };
  return dialogue.map((character) => ({ ...character, lines: character.lines.flatMap(heardAs) }));
}

interface Cue {
  /** Null for a narration. */
  speaker: string | null;
  /** The words that no line has claimed yet. */
  left: string;
  lines: DialogueLine[];
}

const first = (fits: (cue: Cue, line: DialogueLine) => boolean) => (cues: Cue[], line: DialogueLine) =>
  cues.filter((cue) => fits(cue, line)).slice(0, 1);

/** The cues that speak a line one after another, and nothing else. */
function piecesOf(cues: Cue[], line: DialogueLine): Cue[] {
  const own = cues.filter((cue) => cue.left.trim() && speaks(cue, line));
  const whole = wordsOf(line.text);
  for (let start = 0; start < own.length; start++) {
    let said = "";
    for (let end = start; end < own.length && whole.startsWith(said); end++) {
      said += own[end]!.left.trimEnd();
      if (`${said} ` === whole) return own.slice(start, end + 1);
    }
  }
  return [];
}

const isWholeLineOf = (cue: Cue, line: DialogueLine) => isWhole(cue, line) && speaks(cue, line);
const isWhole = (cue: Cue, { text }: DialogueLine) => cue.left === wordsOf(text);
const isPart = (cue: Cue, line: DialogueLine) => cue.left.includes(beginningOf(line));

function speaks({ speaker }: Cue, line: DialogueLine): boolean {
  return (line.isVoiceOver && speaker === null) || speaker === nameOfRole(line);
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
