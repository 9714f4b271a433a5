import type { CharacterRecord, LocationRecord } from "./production.ts";

/** Characters and locations come and go with the script, unless they hold something the writer put there:
 *  those stay when their last cue or heading is cut. */

export function isCharacterKept(character: CharacterRecord): boolean {
  return (
    [character.description, character.age, character.gender, character.castActorId].some(isFilled) ||
    isFilled(character.defaultWardrobe?.description) ||
    isFilled(character.defaultWardrobe?.referenceImagePath) ||
    (character.sceneWardrobes ?? []).length > 0
  );
}

export function isLocationKept(location: LocationRecord): boolean {
  return (
    [location.description, location.mood, location.setNotes, location.canonicalRenderPath].some(isFilled) ||
    (location.referenceImages ?? []).length > 0
  );
}

function isFilled(value: unknown): boolean {
  return value !== undefined && value !== null && String(value).trim() !== "";
}
