/*
 * Finds the characters of a scene, and joins what is known of a person into one line.
 */
import { isKnown } from "../../../common/cast/appearance.ts";
import type { CharacterRecord } from "../../../common/production.ts";

export function rolesIn(characters: readonly CharacterRecord[], sceneNumber: number): CharacterRecord[] {
  return characters.filter(({ scenes }) => scenes?.includes(sceneNumber));
}

/** "Female · 34": what is known of somebody. */
export function facts(...known: (string | number | undefined)[]): string {
  // Empty and unknown facts go first, so no stray dot remains: "female", undefined and 34 give
  // "Female · 34".
  return known
    .filter((fact) => fact && isKnown(fact))
    .map((fact) => String(fact).replace(/^\p{Ll}/u, (letter) => letter.toUpperCase()))
    .join(" · ");
}
