import type { DialogueLine } from "../../../common/direct/dialogue.ts";
import type { SceneElement } from "../../../common/direct/scene-elements.ts";
import { spokenInScene } from "../../../common/direct/spoken-in-scene.ts";
import { secondsToSay } from "../../../common/spoken-lines.ts";
import { sum } from "../../../common/sum.ts";

/** What is marked on a page that shows each of these lines in an element of its own. */
export function markedOn(page: Element, lines: readonly SceneElement[]): SceneElement[] {
  const selection = getSelection();
  if (!selection?.rangeCount) return [];
  const words = [...page.children].map((line) => wordsIn(selection.getRangeAt(0), line));
  return passageOf(lines, words);
}

/** The passage of which these words are marked in each line. A speech brings along the name above it, also where only its end
 *  is marked, or it goes on below some action: else nobody would say it. */
export function passageOf(lines: readonly SceneElement[], words: readonly string[]): SceneElement[] {
  const speech = lines.findIndex(
    ({ type }, at) => words[at] && (type === "dialogue" || type === "parenthetical"),
  );
  const cue = lines.findLastIndex(({ type }, at) => type === "character" && at < speech);
  const marked = lines.flatMap((line, at) => {
    const isWhole = line.type === "character" || line.type === "parenthetical";
    if (isWhole && (words[at] || (at >= cue && at < speech))) return line;
    return words[at] ? { ...line, text: words[at] } : [];
  });
  // A name alone tells of nothing to film.
  return marked.some(({ type }) => type !== "character") ? marked : [];
}

function wordsIn(range: Range, line: Element): string {
  if (!range.intersectsNode(line)) return "";
  const part = document.createRange();
  part.selectNodeContents(line);
  if (line.contains(range.startContainer)) part.setStart(range.startContainer, range.startOffset);
  if (line.contains(range.endContainer)) part.setEnd(range.endContainer, range.endOffset);
  return part.toString().trim();
}

/** Who says what in a passage. "[NORA: We're closed.]" is spoken as well. */
export function saidIn(passage: readonly SceneElement[]): DialogueLine[] {
  return spokenInScene(
    passage.flatMap((line): SceneElement | SceneElement[] => {
      const [, name, text] = (line.type === "action" && bracketedLine.exec(line.text)) || [];
      if (!name || !text) return line;
      return [
        { type: "character", text: name },
        { type: "dialogue", text },
      ];
    }),
  );
}

const bracketedLine = /^[[(]\s*(\p{L}[\p{L}\p{M} .'’-]*):\s*(.+?)\s*[\])]$/u;

/** The shortest length in which all lines can be said, or the longest. */
export function lengthFor(lines: readonly DialogueLine[], lengths: readonly number[]): number {
  const seconds = sum(lines.map(({ text }) => secondsToSay(text)));
  return lengths.find((length) => length >= seconds) ?? lengths.at(-1)!;
}
