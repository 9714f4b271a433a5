import type { Node } from "prosemirror-model";
import { EditorState, Selection, type Transaction } from "prosemirror-state";
import { EditorView, type NodeView } from "prosemirror-view";
import { allowShot, dropShot } from "./drop-shot.ts";
import { copiedText, pasteScript } from "./paste.ts";
import { type ScriptSurroundings, scriptPlugins } from "./script-plugins.ts";

export interface PageOptions {
  doc: Node;
  film: ScriptSurroundings;
  isEditable: () => boolean;
  dispatch: (this: EditorView, transaction: Transaction) => void;
}

/** The page itself: a screenplay that can be typed into. */
export function openScriptPage(
  place: HTMLElement,
  { doc, film, isEditable, dispatch }: PageOptions,
): EditorView {
  return new EditorView(place, {
    state: EditorState.create({ doc, selection: Selection.atEnd(doc), plugins: scriptPlugins(film) }),
    editable: isEditable,
    attributes: (state) => ({
      spellcheck: "false",
      "aria-label": "Screenplay",
      "data-takes": window.startTakeFlow ? "on" : "off",
      ...(state.doc.childCount === 1 && state.doc.firstChild!.content.size === 0 && { "data-blank": "" }),
    }),
    nodeViews: { parenthetical: drawParenthetical },
    handlePaste: pasteScript,
    handleDOMEvents: { dragover: allowShot, drop: dropShot },
    clipboardTextSerializer: copiedText,
    dispatchTransaction: dispatch,
  });
}

/** Shows another script on the page, ready to be gone on with at its end. Its history of undo steps begins here. */
export function showDocument(view: EditorView, doc: Node): void {
  const { state } = view;
  const selection = doc.eq(state.doc)
    ? Selection.fromJSON(doc, state.selection.toJSON())
    : Selection.atEnd(doc);
  view.updateState(EditorState.create({ doc, selection, plugins: state.plugins }));
}

function drawParenthetical(node: Node): NodeView {
  const dom = document.createElement("div");
  dom.className = "parenthetical";
  const update = (next: Node) => {
    if (next.type === node.type) noteParentheses(dom, next.textContent);
    return next.type === node.type;
  };
  update(node);
  return { dom, contentDOM: dom, update };
}

/** Some are stored with their parentheses, most without: the page draws those that are missing. */
export function noteParentheses(line: Element, text: string): void {
  line.toggleAttribute("data-opened", text.trimStart().startsWith("("));
  line.toggleAttribute("data-closed", text.trimEnd().endsWith(")"));
}
