import type { DialogueLine } from "../../../common/direct/dialogue.ts";
import { spokenWords } from "../../../common/spoken-lines.ts";

/** Words that an actor says in a second. */
const pace = 2.2;

/** What of a scene's lines is played on a tape of so many seconds: all of them when the words can be said in that time,
 *  else the first ones, as many as fit. */
export function excerptOf(lines: DialogueLine[], seconds: number): DialogueLine[] {
  let room = seconds * pace;
  const fitting = lines.findIndex(({ text }) => {
    room -= spokenWords(text);
    return room < 0;
  });
  if (fitting < 0) return lines;
  if (fitting > 0) return lines.slice(0, fitting);
  const [first] = lines;
  return [{ ...first!, text: startOf(first!.text, seconds * pace) }];
}

/** Ends with a sentence. Where the first one is too long already, it breaks off between two words. */
function startOf(text: string, words: number): string {
  const upTo = (end: RegExp) =>
    [...text.matchAll(end)]
      .map(({ index, 0: { length } }) => text.slice(0, index + length).trim())
      .findLast((start) => spokenWords(start) <= words);
  return upTo(/[.!?…]+["'”’»)]*(?=\s|$)|[。！？]/g) || upTo(/\s|[、，]/g) || text;
}
