import { scriptBlocks } from "../screenplay/blocks.ts";
import type { BlockType, ScreenplayDocument } from "../screenplay/document.ts";
import { sceneHeadingPattern } from "../screenplay/headings.ts";

/** One line of a scene, without the space around it. */
export interface SceneElement {
  type: BlockType;
  text: string;
}

/** The lines of a scene, its heading first. Empty ones are left out. A line that begins like a heading but is none ends
 *  the scene: it was typed as another element. */
export function getSceneElements(
  screenplay: ScreenplayDocument | null | undefined,
  sceneNumber: number,
): readonly SceneElement[] {
  if (!screenplay) return none;
  const scenes = cut.get(screenplay) ?? cutIntoScenes(screenplay);
  cut.set(screenplay, scenes);
  return scenes.get(sceneNumber) ?? none;
}

const none: readonly SceneElement[] = [];

/** A feature film is cut once for each state of its script, however many ask for its scenes. */
const cut = new WeakMap<ScreenplayDocument, Map<number, SceneElement[]>>();

function cutIntoScenes(screenplay: ScreenplayDocument): Map<number, SceneElement[]> {
  const scenes = new Map<number, SceneElement[]>();
  let elements: SceneElement[] | undefined;
  for (const block of scriptBlocks(screenplay)) {
    const { type, sceneNumber } = block;
    const text = block.text.trim();
    if (type === "scene_heading") {
      elements = [];
      if (sceneNumber !== 0) scenes.set(sceneNumber, elements);
    } else if (sceneHeadingPattern.test(text)) elements = undefined;
    if (type === "scene_heading" || text) elements?.push(asMeant({ type, text }));
  }
  return scenes;
}

/** "(beat)" is said by nobody, also where it was typed as dialogue. */
function asMeant(element: SceneElement): SceneElement {
  const note = element.type === "dialogue" && /^[(（]([^()（）]+)[)）]$/.exec(element.text);
  return note ? { type: "parenthetical", text: note[1]!.trim() } : element;
}
