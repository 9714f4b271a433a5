import { type ScriptBlock, scriptBlocks } from "../../../common/screenplay/blocks.ts";
import { isScreenplay } from "../../../common/screenplay/stored-screenplay.ts";
import { takeInLastWords } from "../../film/film-record.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { deriveCharacters, derivePlaces } from "./script-people.ts";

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

/** Somebody who isn't in the script, or not yet. They are in the scene that is selected. */
export function addCharacterByHand(): void {
  const { characters, scenes, addCharacter, updateScene } = useProductionStore.getState();
  const { selectedSceneNumber } = useProjectStore.getState();
  const scene = scenes.find(({ number }) => number === selectedSceneNumber);
  const names = new Set(characters.map((character) => character.name.toUpperCase()));
  let number = characters.length + 1;
  while (names.has(`CHARACTER ${number}`)) number += 1;
  const id = addCharacter({
    name: `Character ${number}`,
    scenes: scene ? [scene.number] : [],
    sceneWardrobes: [],
    source: "manual",
  });
  if (scene) updateScene(scene.number, { characterIds: [...(scene.characterIds ?? []), id] });
}

/** Nothing is concluded from a script that can't be read. */
function scriptOfFilm(): ScriptBlock[] | null {
  takeInLastWords();
  const { screenplayJSON } = useScreenplayStore.getState();
  return isScreenplay(screenplayJSON) ? scriptBlocks(screenplayJSON) : null;
}
