/*
 * Translates between the page and plain text on the clipboard. Pasting parses the text as Fountain
 * and replaces the selection with whole blocks; copying turns several blocks into script text.
 */
import { Slice } from "prosemirror-model";
import type { EditorView } from "prosemirror-view";
import { numberBlocks } from "../../common/screenplay/blocks.ts";
import type { BlockType } from "../../common/screenplay/document.ts";
import { elementsToDocument } from "../../common/screenplay/elements.ts";
import { parseFountain } from "../../common/screenplay/import/fountain.ts";
import { exportScriptText } from "../../common/screenplay/script-text.ts";
import { screenplayDocFromJson } from "./schema.ts";

/** Text from elsewhere that holds scenes comes in as screenplay. */
export function pasteScript(view: EditorView, event: ClipboardEvent): boolean {
  const text = event.clipboardData?.getData("text/plain") ?? "";
  // A copy that carries this name in its HTML is left to the editor's usual paste, as is text of a
  // single line.
  const isOwn = event.clipboardData?.getData("text/html").includes("scene-heading");
  if (isOwn || !/[\r\n]/.test(text)) return false;
  const elements = parseFountain(text);
  // Without one scene heading the text is no screenplay; false hands it back to the editor.
  if (!elements.some((element) => element.type === "scene-heading")) return false;
  const { content } = screenplayDocFromJson(elementsToDocument(elements));
  // Open depths of 0 keep the first and last block whole, so they do not merge into the line at
  // the cursor.
  view.dispatch(view.state.tr.replaceSelection(new Slice(content, 0, 0)).scrollIntoView());
  return true;
}

/** What other programs get when several lines are copied: text that reads like a screenplay. */
export function copiedText({ content }: Slice): string {
  // Part of a single line is copied as it stands, without script layout.
  if (content.childCount < 2) return content.textBetween(0, content.size);
  const lines = content.content.map((node) => ({
    type: node.type.name as BlockType,
    text: node.textContent,
  }));
  return exportScriptText(numberBlocks(lines));
}
