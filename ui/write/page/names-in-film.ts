import { useProductionStore } from "../../stores/production.ts";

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
