import { isCharacterKept, isLocationKept } from "../../common/keepers.ts";
import type { CharacterRecord, LocationRecord } from "../../common/production.ts";
import type { ScriptBlock } from "../../common/screenplay/blocks.ts";
import { headingsToScenes, listSceneHeadings } from "../../common/screenplay/headings.ts";
import { collectCueNames } from "../../common/screenplay/names.ts";

/** Who and what the script no longer names leaves the film when it is saved and when it is opened, but never
 *  someone or some place that holds anything of the writer's. */

/** A script in which nobody speaks says nothing about who is in the film. */
export function filterCharactersToScript(
  characters: CharacterRecord[],
  script: ScriptBlock[],
): CharacterRecord[] {
  const names = new Set(collectCueNames(script).map((name) => name.toUpperCase()));
  if (names.size === 0) return characters;
  const numbers = new Set(listSceneHeadings(script).map((heading) => heading.number));
  return characters
    .filter(
      (character) =>
        character.source === "manual" ||
        names.has(character.name.trim().toUpperCase()) ||
        isCharacterKept(character),
    )
    .map((character) => {
      const scenes = (character.scenes ?? []).filter((number) => numbers.has(number));
      return scenes.length === character.scenes?.length ? character : { ...character, scenes };
    });
}

export function filterLocationsToScript(
  locations: LocationRecord[],
  script: ScriptBlock[],
): LocationRecord[] {
  const names = new Set(headingsToScenes(listSceneHeadings(script)).map((scene) => scene.location));
  if (names.size === 0) return locations;
  return locations.filter((location) => names.has(location.name.toUpperCase()) || isLocationKept(location));
}
