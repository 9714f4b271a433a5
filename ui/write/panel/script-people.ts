import { isCharacterKept, isLocationKept } from "../../../common/keepers.ts";
import type { CharacterRecord, LocationRecord } from "../../../common/production.ts";
import type { ScriptBlock } from "../../../common/screenplay/blocks.ts";
import {
  deriveLocations,
  type LocationChanges,
  type SceneList,
} from "../../../common/screenplay/breakdown.ts";
import { headingsToScenes, listSceneHeadings } from "../../../common/screenplay/headings.ts";
import { buildSceneCharacterIndex, collectCueNames } from "../../../common/screenplay/names.ts";

/** Whom and what the script brings into the film and takes out of it. Only what differs is listed, and nobody goes
 *  who holds anything of the writer's. */

export interface CharacterChanges {
  characters: SceneList[];
  newCharacters: { name: string; scenes: number[] }[];
  /** Ids. */
  gone: string[];
}

export function deriveCharacters(script: ScriptBlock[], stored: CharacterRecord[]): CharacterChanges {
  const index = [...buildSceneCharacterIndex(script)];
  const names = new Set(collectCueNames(script).map((name) => name.toUpperCase()));
  const changes: CharacterChanges = { characters: [], newCharacters: [], gone: [] };
  for (const name of names) {
    const speaksIn = index.filter(([, speakers]) => speakers.has(name)).map(([number]) => number);
    const known = stored.find((character) => capitals(character) === name);
    if (!known) {
      changes.newCharacters.push({ name, scenes: speaksIn });
      continue;
    }
    const scenes = [...new Set([...(known.scenes ?? []), ...speaksIn])].sort((a, b) => a - b);
    if (String(scenes) !== String(known.scenes)) changes.characters.push({ id: known.id, scenes });
  }
  for (const character of stored) {
    const isNamed = names.has(capitals(character));
    if (character.source === "script" && !isNamed && !isCharacterKept(character)) {
      changes.gone.push(character.id);
    }
  }
  return changes;
}

export function derivePlaces(
  script: ScriptBlock[],
  stored: LocationRecord[],
): LocationChanges & { gone: string[] } {
  // Some headings are numbered by hand.
  const scenes = headingsToScenes(listSceneHeadings(script)).map((scene) => ({
    ...scene,
    heading: scene.heading.replace(/^\d+\.\s*/, ""),
  }));
  const names = new Set(scenes.map((scene) => scene.location.toUpperCase()));
  const gone = stored.filter((place) => !names.has(place.name.toUpperCase()) && !isLocationKept(place));
  return { ...deriveLocations(scenes, stored), gone: gone.map((place) => place.id) };
}

function capitals({ name }: { name: string }): string {
  return name.trim().toUpperCase();
}
