import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";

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
