import type { DirectorCastMember } from "../../common/direct/request.ts";
import type { PlannedActor } from "../services/planning/planning-input.ts";

/** A member of the cast as planners are told of them. */
export function plannedActor(member: DirectorCastMember): PlannedActor {
  const { characterName, actorName, actorDescription, influences, roleDescription } = member;
  return {
    characterName,
    actorName,
    actorDescription,
    influences,
    roleDescription,
    wardrobeDescription: member.wardrobeDescription,
    physicalDescription: member.physicalDescription || inNumbers(member),
  };
}

/** "34yo woman, Irish, slim build, 60 kg", as far as it is known. */
function inNumbers({ age, gender, ethnicity, build, weight }: DirectorCastMember): string {
  const person = [age && `${age}yo`, gender].filter(Boolean).join(" ");
  return [person, ethnicity, build && `${build} build`, weight].filter(Boolean).join(", ");
}
