import { knownOf } from "../../common/cast/appearance.ts";
import type { CharacterRecord } from "../../common/production.ts";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";

const traits = [
  "ethnicity",
  "build",
  "height",
  "weight",
  "hairColor",
  "hairStyle",
  "eyeColor",
  "skinTone",
  "distinguishingFeatures",
] as const;

/** A character looks like the actor who plays it, wherever the writer said nothing else. */
export function giveCastTraits(): void {
  const { characters, updateCharacter } = useProductionStore.getState();
  const actors = new Map(useCastStore.getState().actors.map((actor) => [actor.id, actor]));
  for (const character of characters) {
    const actor = actors.get(character.castActorId ?? "");
    if (!actor) continue;
    const looks: Partial<CharacterRecord> = {};
    const known = knownOf(actor);
    for (const trait of traits) looks[trait] = character[trait] || known[trait] || undefined;
    updateCharacter(character.id, looks);
  }
}

/** Does so whenever characters come or go, until the answer is called. */
export function keepCastTraits(): () => void {
  const idsOf = (characters: CharacterRecord[]) => characters.map((character) => character.id).join();
  return useProductionStore.subscribe(({ characters }, before) => {
    if (characters !== before.characters && idsOf(characters) !== idsOf(before.characters)) giveCastTraits();
  });
}
