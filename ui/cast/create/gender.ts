import { genderDescribed } from "../../../common/cast/appearance.ts";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { genderOfRole } from "../gender-of-role.ts";
import { formNow } from "./actor-form.ts";
import type { Creation } from "./creation.ts";
import { roleOf } from "./place.ts";

/** What was written about the actor, or about the role that they are made for. */
export function genderOf(creation: Creation): string {
  const { name, gender, description } = formNow(creation);
  return gender || (genderDescribed(description) ?? genderOfRole(roleOf(creation) ?? name) ?? "");
}

/** What stands in the record as long as nobody has written anything else. */
export const assumedGender = "male";

/** And where no face tells it: an assumption would pass for a fact. */
export const unknownGender = "unspecified";

/** Where nobody has written it, the face tells. */
export async function readGender(actorId: string, imagePath: string): Promise<string> {
  const { updateActor } = useCastStore.getState();
  const written = () => {
    const gender = useCastStore.getState().actors.find(({ id }) => id === actorId)?.gender;
    return gender === assumedGender ? undefined : gender;
  };
  const read = written() ? null : await bridge()!.effectsDetectGender({ imagePath }).catch(failure);
  const seen = (read?.success && read.gender) || undefined;
  const gender = written() ?? (seen === "nonbinary" ? "non-binary" : seen) ?? unknownGender;
  updateActor(actorId, { isGenderOpen: undefined, gender }, "Vitals updated");
  return gender;
}
