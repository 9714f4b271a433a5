import { type EditorState, Plugin, PluginKey, type Transaction } from "prosemirror-state";
import type { BlockType } from "../../../common/screenplay/document.ts";

/** Enter takes the next line for what usually comes. What the writer made of it shows when the line is finished. */
export function finishedType(type: BlockType, text: string, before?: BlockType): BlockType {
  const line = text.trim();
  const isInSpeech = type === "dialogue" || (type === "character" && before === "dialogue");
  if (isInSpeech && /^\([^)]*\)$/.test(line)) return "parenthetical";
  return type === "character" && readsAsAction(line) ? "action" : type;
}

/** "She runs." is no name, "Old man" and "Nora Webb Jr." are. */
function readsAsAction(line: string): boolean {
  // "Old man who never sleeps (over the radio)"
  if (/[)\]]$/.test(line)) return false;
  const hasSmallWord = /\s["'“‘„«]*\p{Ll}/u.test(line);
  return line.length > 39 || (hasSmallWord && /[.!?…–—-]["'”’“»]*$/.test(line));
}

const key = new PluginKey<readonly number[]>("settled lines");

/** Remembers, by where their words begin, the lines that stay what they are: Enter has looked at them once, or the writer
 *  has said what they are. */
export function settledLinesPlugin(): Plugin {
  return new Plugin<readonly number[]>({
    key,
    state: {
      init: () => [],
      apply(transaction, lines) {
        const { mapping, docChanged } = transaction;
        const settled: number[] = transaction.getMeta(key) ?? [];
        if (!docChanged && settled.length === 0) return lines;
        const left = lines.filter((line) => !mapping.mapResult(line).deleted);
        return [...left.map((line) => mapping.map(line, -1)), ...settled];
      },
    },
  });
}

export function settleLines(transaction: Transaction, lines: readonly number[]): Transaction {
  return transaction.setMeta(key, lines);
}

export function isSettled(state: EditorState, line: number): boolean {
  return key.getState(state)?.includes(line) ?? false;
}
