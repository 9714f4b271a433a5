import type { StoreApi } from "zustand/vanilla";
import { remembered } from "../../kit/remembered.ts";
import type { BuilderState } from "../builder/builder-state.ts";
import type { Look } from "../describe/look.ts";
import type { Person } from "../real-person/person-state.ts";
import type { AcceptedVoice } from "../voice/voice-choice.ts";
import type { ActorForm } from "./actor-form.ts";
import type { Creation, CreationMethod } from "./creation.ts";

/** What outlives the window of an unfinished actor: words, and where their pictures lie. Sounds don't: of the voices
 *  only an accepted one is there again. */
interface KeptCreation {
  workingActorId: string;
  method: CreationMethod | null;
  typed: Partial<ActorForm>;
  look: Look;
  builder: BuilderState;
  person: Person;
  voice: AcceptedVoice | null;
  builderVoice: AcceptedVoice | null;
  savedVoiceIds: string[];
}

const kept = remembered<Record<string, KeptCreation | undefined>>("qvtr_unfinished_actors", {});

/** Goes on where the last window stopped, and keeps what happens from now on. */
export function takeUpKeptCreation(creation: Creation): void {
  const earlier = kept.read()[creation.keptAs];
  if (earlier) resume(creation, earlier);
  const { screen, typed, look, builder, person, voice, builderVoice } = creation;
  for (const store of [screen, typed, look, builder, person, voice, builderVoice] as StoreApi<unknown>[]) {
    store.subscribe(() => keep(creation));
  }
}

export function forgetKeptCreation({ keptAs }: Creation): void {
  const { [keptAs]: gone, ...others } = kept.read();
  if (gone) kept.write(others);
}

function keep(creation: Creation): void {
  const { method, storedActorId } = creation.screen.getState();
  if (storedActorId) forgetKeptCreation(creation);
  if (storedActorId || creation.isOver) return;
  const present: KeptCreation = {
    workingActorId: creation.workingActorId,
    method,
    typed: creation.typed.getState(),
    look: creation.look.getState(),
    builder: creation.builder.getState(),
    person: creation.person.getState(),
    voice: creation.voice.getState().accepted,
    builderVoice: creation.builderVoice.getState().accepted,
    savedVoiceIds: [...creation.savedVoiceIds],
  };
  kept.write({ ...kept.read(), [creation.keptAs]: present });
}

/** Nothing is under way any more. */
function resume(creation: Creation, earlier: KeptCreation): void {
  const { method, typed, look, builder, person } = earlier;
  creation.workingActorId = earlier.workingActorId;
  // A random actor would be made, and paid for, unasked.
  creation.screen.setState({ method: method === "random" ? null : method });
  creation.typed.setState({ ...typed, ...(typed.age === null && { age: Number.NaN }) });
  creation.look.setState({ ...look, step: look.step && (look.headshotPath ? "result" : null) });
  creation.builder.setState({ ...builder, step: restingStep(builder), isFindingVoices: false });
  creation.person.setState({
    ...person,
    arriving: [],
    shoot: ["writing", "done"].includes(person.shoot) ? person.shoot : person.actor ? "test-shot" : "writing",
    phase: null,
    status: null,
    isRendering: false,
    isListed: person.actor !== null,
  });
  creation.voice.setState({ accepted: earlier.voice });
  creation.builderVoice.setState({ accepted: earlier.builderVoice });
  for (const voiceId of earlier.savedVoiceIds) creation.savedVoiceIds.add(voiceId);
}

function restingStep({ step, profile, headshotPath }: BuilderState): BuilderState["step"] {
  if (step === "preview" || step === "builder") return step;
  return profile && headshotPath ? "headshot-result" : "builder";
}
