import type { ScreenplayBlock, ScreenplayDocument, ScriptElement } from "./document.ts";
import { elementTypeToNodeType } from "./element-types.ts";

/** What a film without a script holds. */
export const emptyScreenplay: ScreenplayDocument = { type: "doc", content: [{ type: "action" }] };

/** Imported or generated lines as a screenplay. */
export function elementsToDocument(elements: ScriptElement[]): ScreenplayDocument {
  return elements.length === 0 ? emptyScreenplay : { type: "doc", content: elements.map(blockOf) };
}

function blockOf({ type, text, sceneNumber }: ScriptElement): ScreenplayBlock {
  const block: ScreenplayBlock = { type: elementTypeToNodeType(type) ?? "action" };
  if (block.type === "scene_heading") block.attrs = { sceneNumber: sceneNumber || null };
  if (text !== "") block.content = [{ type: "text", text }];
  return block;
}
