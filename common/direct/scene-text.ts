import { isVoiceOver } from "../screenplay/heard-only.ts";
import { withoutBrackets } from "../screenplay/script-text.ts";
import type { SceneElement } from "./scene-elements.ts";

/** The scene as the planners read it: one line for each element, which says what it is where the words don't. */
export function formatSceneBlocksForPipeline(elements: readonly SceneElement[]): string {
  return elements
    .map(({ type, text }, index) => {
      switch (type) {
        case "scene_heading":
          return text.toUpperCase();
        case "character": {
          const next = elements[index + 1]?.type;
          return next === "dialogue" || next === "parenthetical" ? text.toUpperCase() : "";
        }
        case "parenthetical":
          return `(${withoutBrackets(text)})${isVoiceOver(text) ? narrationMark : ""}`;
        case "dialogue":
          return text;
        default:
          return text && `[${type.toUpperCase()}: ${text}]`;
      }
    })
    .filter(Boolean)
    .join("\n");
}

export const narrationMark = " [NARRATION — audio only, no on-screen speaker needed]";
