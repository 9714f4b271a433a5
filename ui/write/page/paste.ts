import { Fragment, Slice } from "prosemirror-model";
import { Selection } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import { numberBlocks } from "../../../common/screenplay/blocks.ts";
import type { BlockType } from "../../../common/screenplay/document.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { parseFountain } from "../../../common/screenplay/import/fountain.ts";
import { exportScriptText } from "../../../common/screenplay/script-text.ts";
import { screenplayDocFromJson } from "./schema.ts";

/** Whole lines come in as lines, and text from elsewhere that holds scenes as screenplay. All else is the editor's. */
export function pasteScript(view: EditorView, event: ClipboardEvent, pasted: Slice): boolean {
  const lines = scriptFrom(event.clipboardData) ?? pasted;
  if (lines.openEnd > 0 || !lines.content.lastChild?.isTextblock) return false;
  const tr = view.state.tr.replaceSelection(lines);
  const { $from } = tr.selection;
  // Whoever goes on typing goes on below what was pasted, not above the line after it.
  const end = $from.parentOffset === 0 && Selection.findFrom(tr.doc.resolve($from.before()), -1, true);
  view.dispatch((end ? tr.setSelection(end) : tr).scrollIntoView());
  return true;
}

function scriptFrom(clipboard: DataTransfer | null): Slice | null {
  const text = clipboard?.getData("text/plain") ?? "";
  const isOwn = clipboard?.getData("text/html").includes("scene-heading");
  if (isOwn || !/[\r\n]/.test(text)) return null;
  const elements = parseFountain(text);
  if (!elements.some((element) => element.type === "scene-heading")) return null;
  return new Slice(screenplayDocFromJson(elementsToDocument(elements)).content, 0, 0);
}

/** A scene's number never comes along: a copy above its original would take all that was made for it. A heading that
 *  was moved is known by its words. */
export function pastedLines({ content, openStart, openEnd }: Slice): Slice {
  const lines = content.content.map((node) =>
    node.attrs.scene ? node.type.create({ ...node.attrs, scene: null }, node.content, node.marks) : node,
  );
  return new Slice(Fragment.from(lines), openStart, openEnd);
}

/** Lines that are selected from their first letter on are copied as lines: where they are pasted, a heading is a
 *  heading again. Of a line below them, of which no letter was selected, nothing comes along. */
export function copiedLines(slice: Slice, { state }: EditorView): Slice {
  const { $from, $to } = state.selection;
  const { content, openEnd } = slice;
  if (content.childCount < 2 || $from.parentOffset > 0) return slice;
  if ($to.parentOffset === 0)
    return new Slice(content.cut(0, content.size - content.lastChild!.nodeSize), 0, 0);
  return new Slice(content, 0, $to.parentOffset === $to.parent.content.size ? 0 : openEnd);
}

/** What other programs get when several lines are copied: text that reads like a screenplay. */
export function copiedText({ content }: Slice): string {
  if (content.childCount < 2) return content.textBetween(0, content.size);
  const lines = content.content.map((node) => ({
    type: node.type.name as BlockType,
    text: node.textContent,
  }));
  return exportScriptText(numberBlocks(lines));
}
