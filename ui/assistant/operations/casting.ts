import { knownOf } from "../../../common/cast/appearance.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { isSameName } from "../../../common/screenplay/names.ts";
import { bridge } from "../../bridge.ts";
import { type AdOperations, appBridge } from "../../stores/app-bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { attempt, whileFilmIsOpen } from "./in-film.ts";

type Candidate = ActorRecord<unknown>;

/** Gives a role to whoever fits its description best, of all the user's actors. */
export const castCharacter: AdOperations["castCharacter"] = ({ characterName, description }) =>
  attempt("Failed to cast character", async () => {
    const { actors, addMissingActors } = useCastStore.getState();
    const library = await whileFilmIsOpen(
      bridge()
        ?.actorsLoadGlobal()
        .catch(() => null) ?? Promise.resolve(null),
    );
    const known = new Set(actors.map(({ id }) => id));
    const others = (library?.actors ?? []).filter(({ id }) => !known.has(id));
    const candidates: Candidate[] = [...actors, ...others];
    if (candidates.length === 0) {
      const error = "No actors in your library yet. Upload a headshot or describe a new actor first.";
      return { success: false, noMatch: true, error };
    }
    const scores = candidates.map((actor) => suitability(actor, description));
    const best = Math.max(...scores);
    if (best === 0) {
      const error = `No actor in your library matches "${description}". Upload a headshot or describe a new actor and I'll cast them.`;
      return { success: false, noMatch: true, error };
    }
    const actor = candidates[scores.indexOf(best)]!;
    addMissingActors(others.filter(({ id }) => id === actor.id));
    await giveRole(characterName, actor.id);
    return { success: true, actorName: actor.name, actorId: actor.id };
  });

/** How well an actor suits a description, by its words, an age and a gender in it. */
export function suitability(actor: Candidate, description: string): number {
  const wanted = description.toLowerCase();
  const { name, gender, ethnicity, build, hairColor, skinTone, description: about, age } = knownOf(actor);
  const traits = [name, gender, ethnicity, build, hairColor, skinTone, about, age].join(" ").toLowerCase();
  let score = wanted.split(/\s+/).filter((word) => word.length > 2 && traits.includes(word)).length;
  const wantedAge = /\b(\d\d)s?\b/.exec(wanted)?.[1];
  if (wantedAge && age !== undefined) {
    const apart = Math.abs(Number(age) - Number(wantedAge));
    if (apart <= 5) score += 3;
    else if (apart <= 10) score += 1;
  }
  if (/\b(man|male|guy)\b/.test(wanted) && gender === "male") score += 2;
  if (/\b(woman|female|girl|lady)\b/.test(wanted) && gender === "female") score += 2;
  return score;
}

/** The role may be spelled in another way, and CAST may not have listed the film's roles yet. */
export async function giveRole(characterName: string, actorId: string): Promise<void> {
  const { castAssignments, assignActorToCharacter, setSelectedActor } = useCastStore.getState();
  const roles = [
    ...castAssignments.map((role) => role.characterName),
    ...useProductionStore.getState().characters.map(({ name }) => name),
  ];
  const role = roles.find((name) => isSameName(name, characterName));
  assignActorToCharacter(role ?? characterName.trim().toUpperCase(), actorId);
  setSelectedActor(actorId);
  useProjectStore.getState().setAppMode("cast");
  await appBridge.saveProject?.();
}
