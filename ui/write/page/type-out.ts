import { type EditorState, TextSelection } from "prosemirror-state";
import { Decoration, DecorationSet, type EditorView } from "prosemirror-view";
import type { ScreenplayLine } from "../../../bridge/contracts/write.ts";
import { scriptBlocks } from "../../../common/screenplay/blocks.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { speakersInOrder } from "../../../common/screenplay/names.ts";
import { addScriptCharacters } from "../../film/breakdown.ts";
import { beginLongStep, endLongStep } from "../../film/save-film.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { syncAll } from "./film-sync.ts";
import { settleLines } from "./finished-line.ts";
import { type HeldPlace, holdPlace, letGo } from "./held-places.ts";
import { usePageStatus } from "./page-status.ts";
import { saveWithFlash } from "./save-with-flash.ts";
import { isBlankPage, screenplayDocFromJson } from "./schema.ts";
import { loadScreenplay } from "./script-on-page.ts";

/** Lines that the studio wrote appear on the page as if somebody typed them. Nobody else can write there meanwhile. */

const msPerLetter = 42;

interface Typing {
  view: EditorView;
  written: ScreenplayLine[];
  /** What is still missing: of the line that was begun, and the lines after it. */
  letters: string[];
  lines: ScreenplayLine[];
  /** Where the next letter goes. */
  place: HeldPlace;
  timer: ReturnType<typeof setInterval>;
}

let typing: Typing | null = null;

/** Types at a place between two lines, or at the end of the script when none is given. */
export function typeOutLines(lines: ScreenplayLine[], at: number | null): void {
  const { view } = usePageStatus.getState();
  if (!view || typing) return;
  const { doc } = view.state;
  void beginLongStep();
  typing = {
    view,
    written: lines,
    letters: [],
    lines: [...lines],
    place: holdPlace(at ?? doc.content.size),
    timer: setInterval(typeLetter, msPerLetter),
  };
  usePageStatus.setState({ isTypingOut: true });
  view.setProps({ decorations: drawCaret });
  if (at === null && isBlankPage(doc)) beginLine(typing, 0, doc.content.size);
}

/** Puts what is still to be typed on the page at once. Whoever calls it saves the film. */
export function finishTyping(): void {
  if (!isOnPage() || !typing) return;
  const { view, written, letters, lines, place } = typing;
  try {
    if (letters.length > 0 && isInLine(view.state, place)) {
      view.dispatch(view.state.tr.insertText(letters.join(""), place.pos));
    }
    if (lines.length > 0) {
      const start = afterLine(view.state, place);
      const blocks = blocksOf(lines);
      const tr = view.state.tr.insert(start, blocks);
      view.dispatch(tr.setSelection(TextSelection.create(tr.doc, start + blocks.size - 1)));
    }
  } catch (error) {
    console.error("[write-for-me] The rest could not be put on the page:", error);
  }
  endTyping();
  addScriptCharacters(speakersInOrder(scriptBlocks(elementsToDocument(written))));
  syncAll();
  void loadScreenplay(view.state.doc.toJSON());
  fireWindowEvent("script_written_via_ad");
}

/** The end of every scene that is typed to its last letter, and what Skip does. */
export async function finishAndSave(): Promise<void> {
  const { view } = usePageStatus.getState();
  finishTyping();
  await saveWithFlash();
  // Meanwhile the writer may have begun to write somewhere else.
  const isShown = view === usePageStatus.getState().view;
  if (!view || !isShown || document.activeElement?.matches("input, textarea")) return;
  view.focus();
  view.dispatch(view.state.tr.scrollIntoView());
}

function typeLetter(): void {
  if (!isOnPage()) return;
  const { view, lines, place } = typing!;
  try {
    if (typing!.letters.length === 0 && lines.length > 0) beginLine(typing!, afterLine(view.state, place));
    const letter = typing!.letters.shift();
    if (letter !== undefined && isInLine(view.state, place)) {
      view.dispatch(view.state.tr.insertText(letter, place.pos));
      view.dom.querySelector(".typing-caret")?.scrollIntoView({ block: "nearest" });
    } else void finishAndSave();
  } catch (error) {
    console.error("[write-for-me] Typing stopped:", error);
    endTyping();
  }
}

/** When another script has come onto the page, there is nothing left to type. */
function isOnPage(): boolean {
  const { isTypingOut } = usePageStatus.getState();
  if (!isTypingOut) endTyping();
  return isTypingOut;
}

/** Puts the next line on the page, without its words. */
function beginLine(typing: Typing, from: number, to = from): void {
  const { view, lines, place } = typing;
  const line = lines.shift()!;
  const tr = view.state.tr.replaceWith(from, to, blocksOf([{ ...line, text: "" }]));
  settleLines(tr, [from + 1]);
  view.dispatch(tr.setSelection(TextSelection.create(tr.doc, from + 1)));
  place.pos = from + 1;
  typing.letters = [...line.text];
}

function endTyping(): void {
  if (!typing) return;
  const { view, place, timer } = typing;
  typing = null;
  clearInterval(timer);
  letGo(place);
  endLongStep();
  usePageStatus.setState({ isTypingOut: false });
  if (!view.isDestroyed) view.setProps({ decorations: undefined });
}

function isInLine({ doc }: EditorState, { pos }: HeldPlace): boolean {
  return doc.resolve(pos).depth > 0;
}

/** The place itself when it lies between two lines. */
function afterLine({ doc }: EditorState, { pos }: HeldPlace): number {
  const found = doc.resolve(Math.min(pos, doc.content.size));
  return found.depth > 0 ? found.after(1) : found.pos;
}

function blocksOf(lines: ScreenplayLine[]) {
  return screenplayDocFromJson(elementsToDocument(lines)).content;
}

/** A page that can't be written on has no caret of its own. */
function drawCaret(state: EditorState): DecorationSet {
  const caret = () => {
    const line = document.createElement("span");
    line.className = "typing-caret";
    return line;
  };
  return DecorationSet.create(state.doc, [
    Decoration.widget(state.selection.head, caret, { key: "typing caret" }),
  ]);
}
