import type { StoreApi } from "zustand/vanilla";
import { bringBackRecording } from "../real-person/kept-recording.ts";
import type { Person } from "../real-person/person-state.ts";
import { receiveShots } from "../real-person/received-shots.ts";
import { bringBackVoices, forgetVoiceOrders } from "../voice/voice-orders.ts";
import type { Creation } from "./creation.ts";
import { type KeptCreation, keptCreations, keyFor, lastingName } from "./kept-records.ts";
import { awaitedFaces, receiveLook } from "./look.ts";

/** Goes on where the last window stopped, and keeps what happens from now on. */
export function takeUpKeptCreation(creation: Creation): void {
  const earlier = keptCreations.read()[keyFor(creation)];
  if (earlier) resume(creation, earlier);
  const { screen, typed, look, builder, person, voice, voiceOrders } = creation;
  const stores = [screen, typed, look, builder, person, voice, voiceOrders];
  for (const store of stores as StoreApi<unknown>[]) store.subscribe(() => keep(creation));
}

export function forgetKeptCreation(creation: Creation): void {
  const { [keyFor(creation)]: gone, ...others } = keptCreations.read();
  if (!gone) return;
  keptCreations.write(others);
  forgetVoiceOrders(creation);
}

export function moveKeptCreation(creation: Creation, place: string): void {
  const { [keyFor(creation)]: present, ...others } = keptCreations.read();
  creation.place = place;
  if (!present) return;
  keptCreations.write({ ...others, [keyFor(creation)]: { ...present, place: lastingName(place) } });
}

function keep(creation: Creation): void {
  const { isOpen, storedActorId } = creation.screen.getState();
  if (storedActorId) forgetKeptCreation(creation);
  if (storedActorId || creation.isOver) return;
  const builder = creation.builder.getState();
  const voice = creation.voice.getState();
  const { accepted, selected, line } = voice;
  const present: KeptCreation = {
    place: lastingName(creation.place),
    method: creation.method,
    isOpen,
    workingActorId: creation.workingActorId,
    typed: creation.typed.getState(),
    begunWith: creation.begunWith,
    look: creation.look.getState(),
    builder,
    person: creation.person.getState(),
    voice: accepted,
    tried: { voice: { selected, line } },
    voiceOrders: creation.voiceOrders.getState(),
    openVoices: voice.isOpen || builder.step === "voice" ? (voice.soughtFor ?? voice.madeFrom) : null,
    savedVoiceIds: [...creation.savedVoiceIds],
  };
  keptCreations.write({ ...keptCreations.read(), [keyFor(creation)]: present });
}

/** What was ordered is waited for. Nothing else is under way any more. */
function resume(creation: Creation, earlier: KeptCreation): void {
  const { screen, typed, look, builder, person, voice, voiceOrders, savedVoiceIds } = creation;
  creation.workingActorId = earlier.workingActorId;
  creation.begunWith = earlier.begunWith ?? {};
  // A random actor would be made, and paid for, unasked.
  screen.setState({ isOpen: earlier.isOpen && creation.method !== "random" });
  typed.setState({ ...earlier.typed, ...(earlier.typed.age === null && { age: Number.NaN }) });
  look.setState(earlier.look ?? {});
  const { painting, headshotPath } = look.getState();
  if (!painting) look.setState(({ step }) => ({ step: step && headshotPath ? "result" : null }));
  builder.setState({ ...earlier.builder, isFindingVoices: false });
  if (!painting && !headshotPath) {
    builder.setState(({ step }) => ({ step: step === "headshot" ? "builder" : step }));
  }
  person.setState({ ...earlier.person, arriving: [], phase: null, status: null });
  const { order } = person.getState();
  person.setState((now) => ({ isRendering: order !== null, shoot: order ? now.shoot : restingShoot(now) }));
  voice.setState({ accepted: earlier.voice ?? null, ...earlier.tried?.voice });
  voiceOrders.setState(earlier.voiceOrders ?? {});
  for (const voiceId of earlier.savedVoiceIds ?? []) savedVoiceIds.add(voiceId);

  for (const face of awaitedFaces(look.getState())) void receiveLook(creation, face);
  if (order) void receiveShots(creation, order);
  void bringBackRecording(creation);
  void bringBackOpenVoices(creation, earlier.openVoices ?? null);
}

/** Where there are none any more, the actor stands where they were asked for. */
async function bringBackOpenVoices(creation: Creation, words: string | null): Promise<void> {
  const { builder, voice, voiceOrders } = creation;
  const isOrdered = words !== null && Boolean(voiceOrders.getState()[words]?.length);
  voice.setState({ isOpen: isOrdered && builder.getState().step !== "voice" });
  if (isOrdered && (await bringBackVoices(creation, words))) return;
  voice.setState({ isOpen: false });
  builder.setState(({ step }) => ({ step: step === "voice" ? "headshot" : step }));
}

/** Where somebody stands for whom nothing is under way. */
function restingShoot({ shoot, actor }: Person): Person["shoot"] {
  if (shoot === "writing" || shoot === "done") return shoot;
  return actor ? "test-shot" : "writing";
}
