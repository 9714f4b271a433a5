import { getSceneElements, type SceneElement } from "../../../common/direct/scene-elements.ts";
import { withoutBrackets } from "../../../common/screenplay/script-text.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";

/** The pages that the actors of a scene hold, its heading first. */
export function extractSceneSides(sceneNumber: number): readonly SceneElement[] {
  return getSceneElements(useScreenplayStore.getState().screenplayJSON, sceneNumber);
}

/** The same as plain text. Directions are for the camera. */
export function sidesAsText(sides: readonly SceneElement[]): string {
  return sides.map(lineOf).filter(Boolean).join("\n");
}

function lineOf({ type, text }: SceneElement): string {
  if (type === "direction") return "";
  if (type === "scene_heading" || type === "character") return text.toUpperCase();
  return type === "parenthetical" ? `(${withoutBrackets(text)})` : text;
}
