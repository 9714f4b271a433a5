import { ask } from "../../kit/ask.tsx";
import { type ActorForm, formNow } from "./actor-form.ts";
import { type Creation, creationsAt, endCreation } from "./creation.ts";

/** Whether something was made, chosen or recorded that words alone don't bring back. */
export function holdsMoreThanWords(creation: Creation): boolean {
  const { look, person, builder, voice, voiceOrders, recorder } = creation;
  const { painting, faces, headshotPath } = look.getState();
  const { photos, actor, order: shoot, recording, sample } = person.getState();
  const built = builder.getState();
  return [
    ...[painting, headshotPath, ...faces],
    ...[...photos, shoot, actor, recording, recorder.recording.getState().take, sample],
    ...[built.name.trim(), ...built.chips, voice.getState().accepted],
    ...Object.values(voiceOrders.getState()).flat(),
  ].some(Boolean);
}

/** What was typed here and came from no other way. Of an actor in the library words can be taken away as well. */
function ownWords({ typed, begunWith, editActorId }: Creation): Partial<ActorForm> {
  const words = Object.entries(typed.getState()) as [keyof ActorForm, unknown][];
  return Object.fromEntries(
    words.filter(([field, word]) => (word || editActorId) && word !== begunWith[field]),
  );
}

export function holdsWork(creation: Creation): boolean {
  return holdsMoreThanWords(creation) || Object.keys(ownWords(creation)).length > 0;
}

/** Whoever tries another way needn't type all of it again. Somebody who has photos, a face or a voice by now is
 *  another actor. */
export function beginWithOtherWords(creation: Creation): void {
  const hasForm = creation.method === "describe" || creation.method === "real-person";
  if (!hasForm || holdsWork(creation)) return;
  const others = creationsAt(creation.place).filter(
    (other) => other !== creation && !holdsMoreThanWords(other),
  );
  creation.begunWith = Object.assign({}, ...others.map(ownWords));
  creation.typed.setState(creation.begunWith, true);
}

/** The actor is in the library. What was typed about them in other ways has done its work. */
export function endWithOtherWords(creation: Creation): void {
  const written = creation.typed.getState();
  endCreation(creation);
  for (const other of creationsAt(creation.place)) {
    const words = Object.entries(ownWords(other)) as [keyof ActorForm, unknown][];
    const isSaid = words.every(([field, word]) => word === written[field]);
    if (isSaid && !holdsMoreThanWords(other)) endCreation(other);
  }
}

/** "Dana", as the film-maker has called them so far. */
export function workingName(creation: Creation): string {
  return (formNow(creation).name || creation.builder.getState().name).trim();
}

/** Whether unfinished actors are given up, or wait until the panel is opened again. Null: nothing happens. */
export async function askWhetherToEnd(creations: Creation[]): Promise<"end" | "keep" | null> {
  const unfinished = creations.filter(holdsWork);
  if (unfinished.length === 0) return "end";
  const names = unfinished.map((creation) => workingName(creation) || "an actor without a name");
  const [{ editActorId }] = unfinished as [Creation];
  const answer = await ask({
    type: "warning",
    message: `Discard ${editActorId ? "the changes to " : ""}${new Intl.ListFormat("en").format(names)}?`,
    detail: "What was written, recorded and paid for on the way would be gone.",
    buttons: ["Discard", "Keep for Later", "Cancel"],
    defaultId: 1,
    cancelId: 2,
  });
  return (["end", "keep", null] as const)[answer] ?? null;
}
