import { unfinishedPeople, useCastStore } from "../../stores/cast.ts";
import type { Creation } from "../create/creation.ts";

/** The main process puts a person into the library with their first portrait. */
export function hidePerson(actorId: string): void {
  unfinishedPeople.write([...unfinishedPeople.read(), actorId]);
}

export function showPerson(actorId: string): void {
  unfinishedPeople.write(unfinishedPeople.read().filter((id) => id !== actorId));
}

/** Whoever was never saved leaves the library. */
export function forgetUnsavedPerson({ person, screen }: Creation): void {
  const { actor, isListed } = person.getState();
  if (!actor || isListed || actor.id === screen.getState().storedActorId) return;
  useCastStore.getState().deleteActor(actor.id);
  showPerson(actor.id);
}
