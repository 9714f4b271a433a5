import { useCastStore } from "../../stores/cast.ts";
import type { Creation } from "../create/creation.ts";

/** Whoever was never saved leaves the library, where the first portrait brought them. */
export function forgetUnsavedPerson({ person, screen }: Creation): void {
  const { actor, isListed } = person.getState();
  if (!actor || isListed || actor.id === screen.getState().storedActorId) return;
  useCastStore.getState().deleteActor(actor.id);
}
