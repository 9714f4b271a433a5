import { type ScriptBlock, scriptBlocks } from "../../common/screenplay/blocks.ts";
import {
  deriveCharacters,
  deriveLocations,
  derivePlaces,
  deriveScenes,
} from "../../common/screenplay/breakdown.ts";
import { isScreenplay } from "../../common/screenplay/stored-screenplay.ts";
import { useProductionStore } from "../stores/production.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { takeInLastWords } from "./film-record.ts";

/** Who and what the script brings into the film. The rules stand in `common/screenplay/breakdown.ts`. */

/** Brings the film's scenes, and who is in them, in step with the script. `typingAt` is the number of the heading
 *  under the cursor. */
export function takeInScenes(script: ScriptBlock[], typingAt?: number): void {
  const { scenes, characters, setScenes, updateCharacter } = useProductionStore.getState();
  const changes = deriveScenes(script, { scenes, characters }, typingAt);
  if (changes.scenes) setScenes(changes.scenes);
  for (const character of changes.characters) updateCharacter(character.id, { scenes: character.scenes });
}

export function takeInLocations(typing?: number): void {
  const { scenes, locations, addLocation, updateLocation } = useProductionStore.getState();
  const changes = deriveLocations(scenes, locations, typing);
  for (const { id, scenes } of changes.locations) updateLocation(id, { scenes });
  for (const { name, scenes } of changes.newLocations) {
    addLocation({ name, scenes, referenceImages: [], isSet: false });
  }
}

/** Names that the script brings up become records of the film, once each, however they are spelled. */
export function addScriptCharacters(names: string[]): void {
  const { characters, addCharacter } = useProductionStore.getState();
  for (const name of newNames(names, characters)) {
    addCharacter({ name, scenes: [], sceneWardrobes: [], source: "script" });
  }
}

export function addScriptShots(names: string[]): void {
  const { shots, addShot } = useProductionStore.getState();
  for (const name of newNames(names, shots)) addShot({ name, fromScript: true });
}

function newNames(names: string[], records: { name: string }[]): Set<string> {
  const fresh = new Set(names.map((name) => name.trim().toUpperCase()));
  for (const { name } of records) fresh.delete(name.trim().toUpperCase());
  return fresh;
}

/** Brings the film's characters in line with who speaks in the script. */
export function syncScriptCharacters(): void {
  const script = scriptOfFilm();
  if (!script) return;
  const { characters, addCharacter, updateCharacter, deleteCharacter } = useProductionStore.getState();
  const changes = deriveCharacters(script, characters);
  for (const { id, scenes } of changes.characters) updateCharacter(id, { scenes });
  for (const { name, scenes } of changes.newCharacters) {
    addCharacter({ name, scenes, sceneWardrobes: [], source: "script" });
  }
  for (const id of changes.gone) deleteCharacter(id);
}

/** Brings the film's locations in line with the headings of the script. */
export function syncLocationsFromScript(): void {
  const script = scriptOfFilm();
  if (!script) return;
  const { locations, addLocation, updateLocation, deleteLocation } = useProductionStore.getState();
  const changes = derivePlaces(script, locations);
  for (const { id, scenes } of changes.locations) updateLocation(id, { scenes });
  for (const { name, scenes } of changes.newLocations) {
    addLocation({ name, scenes, referenceImages: [], isSet: false });
  }
  for (const id of changes.gone) deleteLocation(id);
}

/** Nothing is concluded from a script that can't be read. */
function scriptOfFilm(): ScriptBlock[] | null {
  takeInLastWords();
  const { screenplayJSON } = useScreenplayStore.getState();
  return isScreenplay(screenplayJSON) ? scriptBlocks(screenplayJSON) : null;
}
