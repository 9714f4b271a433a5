import { genderDescribed } from "../../../common/cast/appearance.ts";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { genderOfRole } from "../gender-of-role.ts";
import { type Creation, formNow, roleOf } from "./creation.ts";

/** What was written about the actor, or about the role that they are made for. */
export function genderOf(creation: Creation): string {
  const { name, gender, description } = formNow(creation);
  return gender || (genderDescribed(description) ?? genderOfRole(roleOf(creation) ?? name) ?? "");
}

/** Where nobody has written it, the face tells. Undefined where it can't be asked. */
export async function readGender(actorId: string, imagePath: string): Promise<string | undefined> {
  const read = await bridge()!.effectsDetectGender({ imagePath }).catch(failure);
  const gender = (read.success && read.gender) || undefined;
  const words = gender === "nonbinary" ? "non-binary" : gender;
  const known = { isGenderOpen: undefined, ...(words && { gender: words }) };
  useCastStore.getState().updateActor(actorId, known, "Vitals updated");
  return words;
}
