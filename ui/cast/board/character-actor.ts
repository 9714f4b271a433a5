import { isOnlyBegun } from "../../../common/cast.ts";
import type { CharacterRecord } from "../../../common/production.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { genderOfRole } from "../gender-of-role.ts";
import { useBoard } from "./board.ts";

/** Shows the vitals of whoever plays the character. Where nobody does, an actor is made after the character, who stays
 *  uncast. */
export function openCharacterActor(character: CharacterRecord): void {
  const { whoPlays, actors } = useCastStore.getState();
  const actor = whoPlays(character.name) ?? actors.find(({ id }) => id === character.castActorId);
  useBoard.setState({ vitalsActorId: actor?.id ?? actorAfter(character) });
}

/** Whoever was begun by the look alone, and has no word of their own, goes with it. */
export function closeVitals(): void {
  const { actors, castAssignments, deleteActor } = useCastStore.getState();
  const actor = actors.find(({ id }) => id === useBoard.getState().vitalsActorId);
  useBoard.setState({ vitalsActorId: null });
  if (actor && isOnlyBegun(actor, castAssignments)) deleteActor(actor.id);
}

function actorAfter(character: CharacterRecord): string {
  const { ethnicity, build, height, hairColor, hairStyle, eyeColor, skinTone } = character;
  const actorId = useCastStore.getState().createActor({
    name: character.name,
    age: yearsIn(character.age),
    gender: genderOfRole(character.name) ?? "male",
    ...{ ethnicity: ethnicity ?? "", build: build ?? "", height: height ?? "" },
    ...{ hairColor: hairColor ?? "", hairStyle: hairStyle ?? "" },
    ...{ eyeColor: eyeColor ?? "", skinTone: skinTone ?? "" },
    distinguishingFeatures: character.distinguishingFeatures ?? "",
    description: character.description ?? "",
    consistencyScore: 0,
  });
  useProductionStore.getState().updateCharacter(character.id, { castActorId: actorId });
  return actorId;
}

/** "30s" is 30; nothing is known of "thirty". */
export function yearsIn(age = ""): number | undefined {
  const years = Number.parseInt(age || "0", 10);
  return Number.isNaN(years) ? undefined : years;
}
