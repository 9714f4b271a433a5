import type { BlockType, ElementType } from "./document.ts";

/** The nine kinds of line, in the order in which the studio lists them. */
export const elementLabels: Record<ElementType, string> = {
  general: "General",
  "scene-heading": "Scene Heading",
  action: "Action",
  character: "Character",
  dialogue: "Dialogue",
  parenthetical: "Parenthetical",
  transition: "Transition",
  shot: "Shot",
  direction: "Direction",
};

/** With Ctrl or Command, these keys make the current line one of the kind. */
export const elementDigits: Record<ElementType, number> = {
  general: 0,
  "scene-heading": 1,
  action: 2,
  character: 3,
  parenthetical: 4,
  dialogue: 5,
  transition: 6,
  shot: 7,
  direction: 8,
};

/** Any name that is no block's gives "action". */
export function nodeTypeToElementType(nodeType: string): ElementType {
  if (nodeType === "scene_heading") return "scene-heading";
  return nodeType !== "scene-heading" && Object.hasOwn(elementLabels, nodeType)
    ? (nodeType as ElementType)
    : "action";
}

export function elementTypeToNodeType(elementType: string): BlockType | null {
  if (elementType === "scene-heading") return "scene_heading";
  return Object.hasOwn(elementLabels, elementType) ? (elementType as BlockType) : null;
}
