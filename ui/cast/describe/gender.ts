import { genderDescribed } from "../../../common/cast/appearance.ts";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { answerTo } from "../../film/actor-orders.ts";
import { genderOfRole } from "../../film/gender-of-role.ts";
import { useCastStore } from "../../stores/cast.ts";
import { type Creation, formNow, roleOf } from "../create/creation.ts";
import type { Look, PaintedFace } from "../create/look.ts";

/** What was written about the actor, or about the role that they are made for. */
export function genderOf(creation: Creation): string {
  const { name, gender, description } = formNow(creation);
  return gender || (genderDescribed(description) ?? genderOfRole(roleOf(creation) ?? name) ?? "");
}

/** Where nobody has written it, the face tells. */
export async function readGender(actorId: string, { headshotPath, painting }: Look): Promise<void> {
  const painted = painting && (await answerTo<PaintedFace>(painting.order));
  const imagePath = painted?.success ? painted.imagePath : headshotPath;
  if (!imagePath) return;
  const read = await bridge()!.effectsDetectGender({ imagePath }).catch(failure);
  if (!read.success || !read.gender) return;
  const gender = read.gender === "nonbinary" ? "non-binary" : read.gender;
  useCastStore.getState().updateActor(actorId, { gender }, "Vitals updated");
}
