import type { DirectorRequest } from "../../common/direct/request.ts";
import { errorDetailText, ModelHostError } from "../services/model-host/errors.ts";
import { UserError } from "./engine.ts";

/** Whether a request asks for a single shot from its prompt. Without a length it is filmed like a scene. */
export function isPickup({ isPickupShot, pickupDurationSecs }: DirectorRequest): boolean {
  return Boolean(isPickupShot && pickupDurationSecs);
}

/** What to tell when a pickup shot was not filmed. There is no other engine to go to, only another frame. */
export function pickupFailure(error: unknown): unknown {
  if (!(error instanceof ModelHostError)) return error;
  // Some answers say only what a picture may contain.
  if (error.kind !== "likeness" && !/may contain/i.test(errorDetailText(error))) return error;
  return new UserError(
    "Pickup failed — the model's likeness filter blocked your chosen frame (it reads as real footage of a real person). Try a different frame, or a more stylized/constructed image.",
    { cause: error },
  );
}
