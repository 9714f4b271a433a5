/*
 * Asks the platform bridge for an actor's package and puts the actor it answers with into the cast
 * store. A call that throws becomes the same kind of answer as a refused import.
 */
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { reviveActors } from "../../stores/cast-dates.ts";

/** Lets the user pick an actor's package, and takes them into the library. */
export async function importActor(): Promise<void> {
  const answer = await bridge()!.actorImportZip().catch(failure);
  if (!answer.success) {
    // Leaving the dialog is no failure, so nothing is said or logged.
    if (answer.canceled) return;
    console.error("[CastMode] Import failed:", answer.error);
    return void tellUser("The actor can't be imported.", answer.error);
  }
  const [actor] = reviveActors([answer.actor]);
  const id = useCastStore.getState().createActor(actor!);
  console.log(`[CastMode] Imported actor "${actor!.name}" as ${id}`);
}
