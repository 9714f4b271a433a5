import type { Node } from "prosemirror-model";
import { EditorState, type Transaction } from "prosemirror-state";
import { EditorView, type NodeView } from "prosemirror-view";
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
    state: EditorState.create({ doc, plugins: scriptPlugins(film) }),
    editable: isEditable,
    attributes: (state) => ({
      spellcheck: "false",
      "aria-label": "Screenplay",
      "data-takes": window.startTakeFlow ? "on" : "off",
      ...(state.doc.childCount === 1 && state.doc.firstChild!.content.size === 0 && { "data-blank": "" }),
    }),
    nodeViews: { parenthetical: drawParenthetical },
    handlePaste: pasteScript,
    clipboardTextSerializer: copiedText,
    dispatchTransaction: dispatch,
  });
}

/** Shows another script on the page. Its history of undo steps begins here. */
export function showDocument(view: EditorView, doc: Node): void {
  view.updateState(EditorState.create({ doc, plugins: view.state.plugins }));
}

/** Some are stored with their parentheses, most without: the page draws those that are missing. */
function drawParenthetical(node: Node): NodeView {
  const dom = document.createElement("div");
  dom.className = "parenthetical";
  const update = (next: Node) => {
    if (next.type !== node.type) return false;
    const text = next.textContent.trim();
    dom.toggleAttribute("data-opened", text.startsWith("("));
    dom.toggleAttribute("data-closed", text.endsWith(")"));
    return true;
  };
  update(node);
  return { dom, contentDOM: dom, update };
}
