import { type EditorState, Plugin, PluginKey } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementLabels } from "../../../common/screenplay/element-types.ts";
import { setElementType } from "./element-commands.ts";

/** Enter in an empty line asks what the line is to be. The page keeps the keys meanwhile: writers who put a blank line
 *  between paragraphs just type on, and only a letter that Enter follows is an answer. */

export const elementTypeMenuItems: { type: ElementType; description: string }[] = [
  { type: "general", description: "Freeform text" },
  { type: "scene-heading", description: "INT./EXT. LOCATION - TIME" },
  { type: "action", description: "Description, what happens" },
  { type: "character", description: "Character name (ALL CAPS)" },
  { type: "dialogue", description: "What character says" },
  { type: "parenthetical", description: "Delivery note within dialogue" },
  { type: "transition", description: "CUT TO:, DISSOLVE TO:, etc." },
  { type: "shot", description: "Camera direction" },
];

interface AskedLine {
  /** Where its words begin. */
  start: number;
  /** The highlighted row of the menu; -1 when the letter in the line names none. */
  row: number;
}

const key = new PluginKey<AskedLine | null>("asked line");

export function askedLinePlugin(): Plugin<AskedLine | null> {
  return new Plugin<AskedLine | null>({
    key,
    state: {
      init: () => null,
      apply(transaction, asked, _before, { selection }) {
        const answer: AskedLine | null | undefined = transaction.getMeta(key);
        if (answer !== undefined) return answer;
        if (!asked) return null;
        const start = transaction.mapping.map(asked.start, -1);
        const { parent: line } = selection.$head;
        if (!selection.empty || selection.$head.start() !== start) return null;
        if (!transaction.docChanged) return asked;
        // An input method has yet to say what it writes.
        if (lettersIn(line.textContent) > 1 && transaction.getMeta("composition") === undefined) return null;
        return { start, row: line.textContent === "" ? firstRow : rowNamedBy(line.textContent) };
      },
    },
    props: {
      handleKeyDown: answerByKey,
      handleDOMEvents: { blur: (view) => closeElementMenu(view) },
    },
  });
}

export function askAboutLine({ state, dispatch }: EditorView): void {
  dispatch(state.tr.setMeta(key, { start: state.selection.$head.start(), row: firstRow }));
}

function closeElementMenu({ state, dispatch }: EditorView): void {
  if (key.getState(state)) dispatch(state.tr.setMeta(key, null));
}

export function highlightRow({ state, dispatch }: EditorView, row: number): void {
  const asked = key.getState(state);
  if (asked && asked.row !== row) dispatch(state.tr.setMeta(key, { ...asked, row }));
}

/** The row that is highlighted in the menu below the line; null when no line is asked about. */
export function askedRow(state: EditorState): number | null {
  const asked = key.getState(state);
  return asked && lettersIn(state.selection.$head.parent.textContent) < 2 ? asked.row : null;
}

/** Whether what is typed now answers by itself: it is the line's second letter. Two capitals are the beginning of a name. */
export function isWrittenOn(state: EditorState, line: string): boolean {
  return Boolean(key.getState(state)) && lettersIn(line) > 1 && !/^\p{Lu}{2}/u.test(line);
}

/** The letter that led to the row goes. */
export function chooseRow(view: EditorView, row: number): void {
  const { $head } = view.state.selection;
  const letter = $head.parent.textContent;
  const type = elementTypeMenuItems[row]?.type;
  closeElementMenu(view);
  if (rowNamedBy(letter) >= 0) view.dispatch(view.state.tr.delete($head.start(), $head.end()));
  if (type) setElementType(type)(view.state, view.dispatch);
}

const firstRow = elementTypeMenuItems.findIndex(({ type }) => type === "action");

function answerByKey(view: EditorView, press: KeyboardEvent): boolean {
  const row = askedRow(view.state);
  if (row === null || view.composing || press.ctrlKey || press.metaKey || press.altKey) return false;
  const count = elementTypeMenuItems.length;
  if (press.key === "ArrowDown") highlightRow(view, (row + 1) % count);
  else if (press.key === "ArrowUp") highlightRow(view, (Math.max(row, 0) + count - 1) % count);
  else if (press.key === "Escape") closeElementMenu(view);
  else if (press.key !== "Enter" || row < 0) return false;
  // A held Enter, which opened the menu, must not choose from it.
  else if (!press.repeat) chooseRow(view, row);
  return true;
}

function rowNamedBy(letter: string): number {
  return elementTypeMenuItems.findIndex(
    ({ type }) => letter && elementLabels[type].startsWith(letter.toUpperCase()),
  );
}

function lettersIn(line: string): number {
  return [...line].length;
}
