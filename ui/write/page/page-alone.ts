import "../../kit/start.ts";
import "prosemirror-view/style/prosemirror.css";
import "./script-page.css";
import { baseKeymap } from "prosemirror-commands";
import { history } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import { Schema } from "prosemirror-model";
import { EditorState, Selection } from "prosemirror-state";
import { EditorView } from "prosemirror-view";
import { scriptBlocks } from "../../../common/screenplay/blocks.ts";
import type { ScreenplayDocument } from "../../../common/screenplay/document.ts";
import { askAboutLine } from "./asked-line.ts";
import { setEmptyBlockHandler } from "./element-commands.ts";
import { screenplayDocFromJson } from "./schema.ts";
import { beginScript, openScriptPage, showDocument } from "./script-page.ts";

/** The page without the studio around it, for tests that need real keys and for measuring. */

const film = {
  characters: ["NORA", "SAM"],
  locations: ["KITCHEN"],
  shots: ["WIDE SHOT", "CLOSE UP"],
  reported: { characters: [] as string[], shots: [] as string[] },
};

const desk = document.querySelector<HTMLElement>(".script-desk")!;
let endBareEditor = () => {};

const sheet = document.querySelector<HTMLElement>(".script-sheet")!;

const blank = screenplayDocFromJson(null);
const view = openScriptPage(sheet, {
  state: beginScript(blank, Selection.atEnd(blank), {
    characterNames: () => film.characters,
    locationNames: () => film.locations,
    shotNames: () => film.shots,
    onCharacters: (names) => {
      film.reported.characters = names;
    },
    onShots: (names) => {
      film.reported.shots = names;
    },
    aiLines: () => new Set(),
    chainedHeadings: () => new Set(),
  }),
  isEditable: () => true,
  dispatch(transaction) {
    this.updateState(this.state.apply(transaction));
  },
});

setEmptyBlockHandler(() => askAboutLine(view));

/** Puts the same words into the editor framework as it comes, and shows that in the place of the page. Its lines are
 *  contained, without which it is a little slower. */
function showBareEditor(script: ScreenplayDocument): void {
  const place = document.createElement("div");
  place.style = "height: 100%; overflow: auto";
  desk.replaceWith(place);
  const schema = new Schema({
    nodes: {
      doc: { content: "line+" },
      line: { content: "text*", toDOM: () => ["p", { style: "contain: layout" }, 0] },
      text: {},
    },
  });
  const lines = scriptBlocks(script).map(({ text }) =>
    schema.node("line", null, text ? schema.text(text) : []),
  );
  const plugins = [history(), keymap(baseKeymap)];
  const bare = new EditorView(place, {
    state: EditorState.create({ doc: schema.node("doc", null, lines), plugins }),
  });
  endBareEditor = () => {
    bare.destroy();
    place.replaceWith(desk);
  };
}

const pageAlone = {
  view,
  film,
  show(script: unknown) {
    const doc = screenplayDocFromJson(script);
    showDocument(view, doc, Selection.atEnd(doc));
  },
  lines: () => view.state.doc.children.map((node) => `${node.type.name}: ${node.textContent}`),
  showBareEditor,
  endBareEditor: () => endBareEditor(),
};

declare global {
  interface Window {
    pageAlone: typeof pageAlone;
  }
}
window.pageAlone = pageAlone;
