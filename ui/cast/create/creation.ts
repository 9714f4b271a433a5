import { createStore, type StoreApi } from "zustand/vanilla";
import { forgetOrders } from "../../film/actor-orders.ts";
import { createSoundPlayer, type SoundPlayer } from "../../sound/player.ts";
import { createRecorder, type Recorder } from "../../sound/recorder.ts";
import { useProductionStore } from "../../stores/production.ts";
import { type Builder, createBuilder } from "../builder/builder-state.ts";
import { createRandomState, type RandomState } from "../random/random-state.ts";
import { keepRecordings } from "../real-person/kept-recording.ts";
import { createPerson, type Person } from "../real-person/person-state.ts";
import { dropUnusedVoices } from "../voice/account-places.ts";
import { createVoiceChoice, type VoiceChoice } from "../voice/voice-choice.ts";
import { createVoiceOrders, type VoiceOrders } from "../voice/voice-orders.ts";
import type { ActorForm } from "./actor-form.ts";
import { forgetKeptCreation, moveKeptCreation, takeUpKeptCreation } from "./kept-creations.ts";
import { waysKeptAt } from "./kept-records.ts";
import { awaitedFaces, createLook, type Look } from "./look.ts";
import { newWorkingActorId } from "./paint-face.ts";
import { placeOfRole } from "./place.ts";

export type CreationMethod = "real-person" | "describe" | "ai-generate" | "random";

/** An actor in the making. All that was typed, chosen and paid for stays here while the panel is closed, until the
 *  actor is stored or the user gives up. Work that is still under way goes on writing here. */
export interface Creation {
  /** Each place that opens the panel has unfinished actors of its own, one for each way. */
  place: string;
  readonly method: CreationMethod;
  /** Of the library's actor who is being changed. */
  readonly editActorId?: string;
  /** Names the folders of everything made for this actor; the stored one gets an id of its own. */
  workingActorId: string;
  readonly screen: StoreApi<Screen>;
  /** What was typed, laid over the actor as they are now. */
  readonly typed: StoreApi<Partial<ActorForm>>;
  /** Which of it came from another way. */
  begunWith: Partial<ActorForm>;
  readonly look: StoreApi<Look>;
  readonly voice: VoiceChoice;
  readonly builder: Builder;
  readonly voiceOrders: VoiceOrders;
  readonly random: StoreApi<RandomState>;
  readonly person: StoreApi<Person>;
  readonly player: SoundPlayer;
  readonly recorder: Recorder;
  /** Voices that were saved on the way. */
  readonly savedVoiceIds: Set<string>;
  /** Stored or given up. What still arrives finds nobody. */
  isOver: boolean;
}

export interface Screen {
  /** The panel shows this way, or will when it opens again. */
  isOpen: boolean;
  /** The new actor is in the library, and the screen that made them still stands. */
  storedActorId: string | null;
}

const creations = new Map<string, Creation>();

/** The unfinished actor who is made this way here, or a new one. */
export function creationAt(
  place: string,
  { method = "describe", editActorId }: Partial<Pick<Creation, "method" | "editActorId">> = {},
): Creation {
  const known = creations.get(`${method} ${place}`);
  if (known) return known;
  const creation: Creation = {
    place,
    method,
    editActorId,
    workingActorId: newWorkingActorId(),
    screen: createStore<Screen>(() => ({ isOpen: false, storedActorId: null })),
    typed: createStore<Partial<ActorForm>>(() => ({})),
    begunWith: {},
    look: createLook(),
    voice: createVoiceChoice(),
    builder: createBuilder(),
    voiceOrders: createVoiceOrders(),
    random: createRandomState(),
    person: createPerson(),
    player: createSoundPlayer(),
    recorder: createRecorder(),
    savedVoiceIds: new Set(),
    isOver: false,
  };
  creations.set(`${method} ${place}`, creation);
  takeUpKeptCreation(creation);
  keepRecordings(creation);
  dropUnusedVoices(creation);
  return creation;
}

/** All that are unfinished here, also those of an earlier start. */
export function creationsAt(place: string): Creation[] {
  for (const method of waysKeptAt(place)) creationAt(place, { method });
  return [...creations.values()].filter((creation) => creation.place === place);
}

useProductionStore.subscribe(({ characters }, { characters: before }) => {
  if (characters === before) return;
  const names = new Map(before.map(({ id, name }) => [id, name]));
  for (const { id, name } of characters) {
    const former = names.get(id);
    if (former !== undefined && former !== name) followRole(former, name);
  }
});

/** A role that gets another name takes its unfinished actors along. */
function followRole(from: string, to: string): void {
  const [former, place] = [from, to].map((name) => placeOfRole(name)) as [string, string];
  const taken = creationsAt(place).map(({ method }) => method);
  for (const creation of creationsAt(former)) {
    if (taken.includes(creation.method)) continue;
    creations.delete(`${creation.method} ${former}`);
    creations.set(`${creation.method} ${place}`, creation);
    moveKeptCreation(creation, place);
  }
}

/** The panel is closed, and may open again: a recording that runs is kept. */
export function restCreation(creation: Creation): void {
  creation.player.stop();
  creation.recorder.stop();
}

/** The actor is stored, or the user gave up: nothing is kept. */
export function endCreation(creation: Creation): void {
  if (creation.isOver) return;
  creation.isOver = true;
  creations.delete(`${creation.method} ${creation.place}`);
  forgetKeptCreation(creation);
  const { order } = creation.person.getState();
  const faces = awaitedFaces(creation.look.getState()).map((face) => face.order);
  forgetOrders(order ? [...faces, order] : faces);
  creation.player.stop();
  creation.recorder.reset();
  dropUnusedVoices(creation);
}
