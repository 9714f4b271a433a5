import { genderDescribed } from "../../common/cast/appearance.ts";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import { placesOf } from "../../common/screenplay/names.ts";
import { useProductionStore } from "../stores/production.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";

/** What the film says of a role: in its sheet, by its name ("OLD WOMAN"), or where the script introduces it, as in "NORA,
 *  a woman of forty" or "NORA (she/her)". Undefined where it says nothing. */
export function genderOfRole(name: string): string | undefined {
  const wanted = name.trim().toUpperCase();
  const role = useProductionStore
    .getState()
    .characters.find((character) => character.name.toUpperCase() === wanted);
  if (!wanted || !role) return undefined;
  const said = [role.name, role.description, introductionOf(wanted)].join(". ");
  return role.gender || (genderDescribed(said) ?? undefined);
}

function introductionOf(name: string): string {
  const script = scriptBlocks(useScreenplayStore.getState().screenplayJSON);
  const lines = script.flatMap(({ type, text }) => (type === "action" ? text : []));
  const mentions = lines.flatMap((text) =>
    placesOf(text.toUpperCase(), name).map((at) => text.slice(at + name.length)),
  );
  return mentions.flatMap((rest) => /^\s*[,(][^.!?]*/.exec(rest)?.[0] ?? [])[0] ?? "";
}
