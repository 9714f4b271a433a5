import type { StoreApi } from "zustand/vanilla";
import { remembered } from "../../kit/remembered.ts";
import { folderOf } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import type { BuilderState } from "../builder/builder-state.ts";
import { bringBackRecording } from "../real-person/kept-recording.ts";
import type { Person } from "../real-person/person-state.ts";
import { receiveShots } from "../real-person/received-shots.ts";
import type { AcceptedVoice, VoiceOptions } from "../voice/voice-choice.ts";
import { bringBackVoices, forgetVoiceOrders } from "../voice/voice-orders.ts";
import type { ActorForm } from "./actor-form.ts";
import type { Creation, CreationMethod } from "./creation.ts";
import { awaitedFaces, type Look, receiveLook } from "./look.ts";
import { type OlderCreation, type SharedCreation, separated, withOneFace } from "./older-creations.ts";

/** What outlives the window of an unfinished actor: words, where their pictures and the recording lie, and under which
 *  names the main process keeps what was ordered. */
export interface KeptCreation {
  place: string;
  method: CreationMethod;
  isOpen: boolean;
  workingActorId: string;
  typed: Partial<ActorForm>;
  begunWith?: Partial<ActorForm>;
  look?: Partial<Look>;
  builder?: Partial<BuilderState>;
  person?: Partial<Person>;
  voice?: AcceptedVoice | null;
  /** Which of the voices was selected, and the line that they were to speak. */
  tried?: { voice: Pick<VoiceOptions, "selected" | "line"> };
  voiceOrders?: Record<string, string[] | undefined>;
  /** The words whose voices were looked at. */
  openVoices?: string | null;
  savedVoiceIds?: string[];
}

const kept = remembered<Record<string, KeptCreation | undefined>>("qvtr_unfinished_actors", {}, (kept) =>
  Object.fromEntries(
    Object.entries(kept as Record<string, KeptCreation | OlderCreation | SharedCreation>)
      .flatMap(([place, each]) => ("place" in each ? each : separated(place, each)))
      .map((each) => [keyOf(each), "builderVoice" in each ? withOneFace(each as OlderCreation) : each]),
  ),
);

function keyOf({ method, place }: Pick<KeptCreation, "method" | "place">): string {
  return `${method} ${place}`;
}

const keyFor = ({ method, place }: Creation) => keyOf({ method, place: lastingName(place) });

/** By the film's folder a role is known again in the next window. */
function lastingName(place: string): string {
  return place.replace(/^role (\S+) /, (_, film) => `role ${folderOf(film)} `);
}

// A film that gets a name, or another one, takes its unfinished actors along.
useProjectStore.subscribe(({ currentProject: film }, { currentProject: before }) => {
  if (!film || film.id !== before?.id || film.path === before.path) return;
  const former = `role ${before.path} `;
  const moved = Object.values(kept.read()).map((each) => {
    const isTheirs = each!.place.startsWith(former);
    const present = isTheirs
      ? { ...each!, place: `role ${film.path} ${each!.place.slice(former.length)}` }
      : each!;
    return [keyOf(present), present];
  });
  kept.write(Object.fromEntries(moved));
});

export function waysKeptAt(place: string): CreationMethod[] {
  const name = lastingName(place);
  return Object.values(kept.read()).flatMap((each) => (each?.place === name ? each.method : []));
}

/** Who is unfinished at a place, by the names that they have so far. */
export function unfinishedNames(place: string): string[] {
  const there = Object.values(kept.read()).filter((each) => each?.place === place);
  const names = there.map((each) => (each!.typed.name || each!.builder?.name || "").trim());
  return [...new Set(names.filter(Boolean))];
}

export function isOfUnfinished(order: string): boolean {
  return JSON.stringify(kept.read()).includes(`"${order}"`);
}

/** Goes on where the last window stopped, and keeps what happens from now on. */
export function takeUpKeptCreation(creation: Creation): void {
  const earlier = kept.read()[keyFor(creation)];
  if (earlier) resume(creation, earlier);
  const { screen, typed, look, builder, person, voice, voiceOrders } = creation;
  const stores = [screen, typed, look, builder, person, voice, voiceOrders];
  for (const store of stores as StoreApi<unknown>[]) store.subscribe(() => keep(creation));
}

export function forgetKeptCreation(creation: Creation): void {
  const { [keyFor(creation)]: gone, ...others } = kept.read();
  if (!gone) return;
  kept.write(others);
  forgetVoiceOrders(creation);
}

export function moveKeptCreation(creation: Creation, place: string): void {
  const { [keyFor(creation)]: present, ...others } = kept.read();
  creation.place = place;
  if (!present) return;
  kept.write({ ...others, [keyFor(creation)]: { ...present, place: lastingName(place) } });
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
  kept.write({ ...kept.read(), [keyFor(creation)]: present });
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
