import type { SceneRecord } from "../production.ts";
import type { BlockType } from "../screenplay/document.ts";
import type { FilmRecords } from "./film-records.ts";
import type { PreparedScene } from "./prepared-scene.ts";
import type { ScriptBlockRef } from "./request.ts";
import { buildCharacterPackages } from "./scene-cast.ts";
import { getSceneElements, type SceneElement } from "./scene-elements.ts";
import { locationOfScene } from "./scene-place.ts";
import { formatSceneBlocksForPipeline } from "./scene-text.ts";
import { spokenInScene } from "./spoken-in-scene.ts";

/** Packs a scene for filming: what is written, spoken and seen in it. Nothing for a scene that the film hasn't got. */
export function prepareSceneForFilming(film: FilmRecords, sceneNumber: number): PreparedScene | undefined {
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  if (!scene) return undefined;
  const elements = getSceneElements(film.screenplay, sceneNumber);
  return {
    scene,
    sceneNum: sceneNumber,
    sceneText: formatSceneBlocksForPipeline(elements),
    dialogueLines: spokenInScene(elements),
    characterPackages: buildCharacterPackages(film, scene),
    locationContext: describePlace(film, scene, "mood and notes"),
    scriptShots: blocksOf(elements, "shot"),
    scriptDirections: blocksOf(elements, "direction"),
  };
}

/** What the film knows of a scene's place; nothing where no location has its name. */
export function describePlace(
  film: Pick<FilmRecords, "locations">,
  scene: SceneRecord,
  detail: "mood" | "mood and notes",
): string | undefined {
  const place = locationOfScene(film.locations, scene);
  if (!place) return undefined;
  const { description, mood, setNotes } = place;
  return [description, mood && `Mood: ${mood}`, detail !== "mood" && setNotes && `Set notes: ${setNotes}`]
    .filter(Boolean)
    .join(". ");
}

function blocksOf(elements: readonly SceneElement[], wanted: BlockType): ScriptBlockRef[] {
  return [...elements.entries()].flatMap(([blockIndex, { type, text }]) =>
    type === wanted ? { text, blockIndex } : [],
  );
}
