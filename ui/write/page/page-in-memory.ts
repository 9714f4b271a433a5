import { redo, undo } from "prosemirror-history";
import { Fragment, Slice } from "prosemirror-model";
import {
  type Command,
  type EditorState,
  Selection,
  TextSelection,
  type Transaction,
} from "prosemirror-state";
import { dropPoint } from "prosemirror-transform";
import { DecorationSet, type EditorView } from "prosemirror-view";
import type { ScriptElement } from "../../../common/screenplay/document.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { forgetScript, withSceneNumbers } from "../../film/breakdown.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { askAboutLine } from "./asked-line.ts";
import { setEmptyBlockHandler } from "./element-commands.ts";
import { forgetWaitingSync, rememberLostHeadings, syncAll } from "./film-sync.ts";
import { usePageStatus } from "./page-status.ts";
import { copiedLines, copiedText, dropLines, pastedLines, pasteScript } from "./paste.ts";
import { screenplayDocFromJson, screenplaySchema } from "./schema.ts";
import { beginScript } from "./script-page.ts";
import { spareNextLine } from "./selected-lines.ts";

type Key = "Enter" | "Backspace" | "Delete";

/** The script page as keys change it, for tests that press thousands of them: there is no browser, and the film takes in
 *  the script when it is told to. Where the editor leaves a key to the browser, this does what the browser would. */
export function openPageInMemory(...script: ScriptElement[]) {
  forgetScript();
  useProductionStore.setState({ scenes: [] });
  useScreenplayStore.setState({ screenplayDoc: null, screenplayJSON: null });
  const doc = screenplayDocFromJson(withSceneNumbers(elementsToDocument(script)));
  const none = () => [];
  const view = {
    state: beginScript(doc, Selection.atEnd(doc), {
      characterNames: none,
      locationNames: none,
      shotNames: none,
      onCharacters: none,
      onShots: none,
      aiLines: () => new Set(),
      chainedHeadings: () => new Set(),
    }),
    composing: false,
    focus() {},
    posAtCoords: (): { pos: number; inside: number } | null => null,
    editable: true,
    endOfTextblock(side: "backward" | "forward") {
      const { parentOffset, parent } = view.state.selection.$head;
      return parentOffset === (side === "backward" ? 0 : parent.content.size);
    },
    dispatch(transaction: Transaction) {
      const { doc } = view.state;
      view.state = view.state.apply(transaction);
      if (transaction.docChanged) rememberLostHeadings(doc, view.state.doc);
    },
  };
  const editor = view as unknown as EditorView;
  setEmptyBlockHandler(() => askAboutLine(editor));
  usePageStatus.setState({ view: editor });
  forgetWaitingSync();
  syncAll();

  const ask = <Name extends "handleKeyDown" | "handleTextInput">(
    name: Name,
    call: (handler: (...about: unknown[]) => unknown) => unknown,
  ) =>
    view.state.plugins.some((plugin) => plugin.props[name] && call(plugin.props[name].bind(plugin) as never));

  function putIn(letter: string): void {
    spareNextLine(editor);
    const { from, to } = view.state.selection;
    const insert = () => view.state.tr.insertText(letter, from, to);
    if (!ask("handleTextInput", (handle) => handle(editor, from, to, letter, insert)))
      view.dispatch(insert());
  }

  const page = {
    get state(): EditorState {
      return view.state;
    },
    /** A line break is Enter. */
    type(words: string): void {
      for (const letter of words) {
        if (letter === "\n") page.press("Enter");
        else putIn(letter);
      }
    },
    press(key: Key, times = 1): void {
      for (let time = 0; time < times; time++) {
        const press = { key, ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
        if (ask("handleKeyDown", (handle) => handle(editor, press))) continue;
        const { from } = view.state.selection;
        if (key === "Backspace" && from > 1) view.dispatch(view.state.tr.delete(from - 1, from));
        if (key === "Delete" && from < view.state.doc.content.size - 1)
          view.dispatch(view.state.tr.delete(from, from + 1));
      }
    },
    select(anchor: number, head = anchor): void {
      const { doc, tr } = view.state;
      view.dispatch(tr.setSelection(TextSelection.between(doc.resolve(anchor), doc.resolve(head))));
    },
    /** The bar stands in the words of a line: "INT. |HALL". */
    putCursor(place: string): void {
      view.state.doc.forEach(({ textContent }, pos) => {
        if (textContent === place.replace("|", "")) page.select(pos + 1 + place.indexOf("|"));
      });
    },
    copy(): Copied {
      const slice = copiedLines(view.state.selection.content(), editor);
      return { slice, text: copiedText(slice), html: '<div class="action">' };
    },
    cut(): Copied {
      const copied = page.copy();
      view.dispatch(view.state.tr.deleteSelection().setMeta("uiEvent", "cut"));
      return copied;
    },
    paste({ slice, text, html }: Copied): void {
      const event = { clipboardData: { getData: (type: string) => (type === "text/html" ? html : text) } };
      const pasted = pastedLines(slice);
      if (pasteScript(editor, event as unknown as ClipboardEvent, pasted)) return;
      const { openStart, openEnd, content } = pasted;
      const whole = openStart === 0 && openEnd === 0 && content.childCount === 1 && content.firstChild;
      const { tr } = view.state;
      view.dispatch(
        (whole ? tr.replaceSelectionWith(whole) : tr.replaceSelection(pasted)).setMeta("uiEvent", "paste"),
      );
    },
    /** Moves what is selected. */
    drop(at: number): void {
      const slice = pastedLines(page.copy().slice);
      view.posAtCoords = () => ({ pos: at, inside: -1 });
      if (dropLines(editor, {} as DragEvent, slice, true)) return;
      const { doc, tr } = view.state;
      tr.deleteSelection();
      const pos = tr.mapping.map(dropPoint(doc, at, slice) ?? at);
      const { openStart, openEnd, content } = slice;
      if (openStart === 0 && openEnd === 0 && content.childCount === 1) {
        tr.replaceRangeWith(pos, pos, content.firstChild!);
      } else tr.replaceRange(pos, pos, slice);
      view.dispatch(tr.setMeta("uiEvent", "drop"));
    },
    run: (command: Command) => command(view.state, view.dispatch),
    undo: () => undo(view.state, view.dispatch),
    redo: () => redo(view.state, view.dispatch),
    /** The film takes in the script. */
    pause: syncAll,
    lines: () =>
      view.state.doc.children.map(({ type, attrs, textContent }) =>
        `${attrs.scene ?? ""} ${type.name}: ${textContent}`.trim(),
      ),
    /** Where numbers and buttons are drawn. */
    drawings: () =>
      view.state.plugins
        .map((plugin) => plugin.getState(view.state))
        .flatMap((drawn) => (drawn instanceof DecorationSet ? drawn.find().map(({ from }) => from) : [])),
  };
  return page;
}

export interface Copied {
  slice: Slice;
  text: string;
  html: string;
}

/** Lines from another program. */
export function linesFromElsewhere(...lines: string[]): Copied {
  const { action } = screenplaySchema.nodes;
  const content = Fragment.from(lines.map((line) => action.create(null, screenplaySchema.text(line))));
  return { slice: new Slice(content, 1, 1), text: lines.join("\n"), html: "" };
}
