import { genderDescribed, knownOf } from "../../common/cast/appearance.ts";
import { introductionOf } from "../../common/screenplay/introductions.ts";
import { useProductionStore } from "../stores/production.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";

/** What the film says of a role: in its sheet, by its name ("OLD WOMAN"), or where the script introduces it, as in "NORA,
 *  a woman of forty" or "NORA (she/her)". Undefined where it says nothing. */
export function genderOfRole(name: string): string | undefined {
  const wanted = name.trim().toUpperCase();
  const { characters } = useProductionStore.getState();
  const role = characters.find((character) => character.name.toUpperCase() === wanted);
  if (!wanted || !role) return undefined;
  const { screenplayJSON: screenplay } = useScreenplayStore.getState();
  const introduction = introductionOf({ screenplay, characters }, wanted);
  const said = [role.name, role.description, introduction].join(". ");
  return knownOf(role).gender || (genderDescribed(said) ?? undefined);
}
