import { createStore, type StoreApi } from "zustand/vanilla";
import type { ActorCreationProgressEvent, PortraitKind } from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import type { KeptRecording } from "./kept-recording.ts";

/** A real person on the way to an actor. */
export interface Person {
  /** From 1 to 5. */
  step: number;
  /** Copies of the photos, by their slots. */
  photos: (string | null)[];
  /** Slots whose photo is being copied. */
  arriving: number[];
  photoError: string | null;
  /** Photos that the actor has already. */
  sentPhotos: string[];
  shoot: "writing" | "shooting-test" | "test-shot" | "rendering-all" | "done";
  /** How far the test portrait is. */
  phase: ActorCreationProgressEvent["phase"] | null;
  /** What the shoot that is under way says. */
  status: string | null;
  shootError: string | null;
  /** New pictures are being taken. */
  isRendering: boolean;
  /** Of the shoot that is under way. */
  order: string | null;
  /** As the main process made them, with all pictures since. */
  actor: ActorRecord | null;
  /** The shot that becomes the headshot. */
  primary: PortraitKind;
  /** The Hollywood description, with the director's notes. */
  description: string;
  bible: string;
  notes: string;
  voiceTab: "record" | "describe";
  /** What was recorded, brought along or accepted last. The others wait until the actor is saved. */
  chosenVoice?: VoiceKind;
  /** What was recorded, as it lies on the disk. */
  recording: KeptRecording | null;
  /** An audio file in place of a recording. */
  sample: { path: string; name: string; seconds: number } | null;
}

export type VoiceKind = "recording" | "file" | "accepted";

export const photoSlots = [0, 1, 2, 3, 4];

export function createPerson(): StoreApi<Person> {
  return createStore<Person>(() => ({
    step: 1,
    photos: photoSlots.map(() => null),
    arriving: [],
    photoError: null,
    sentPhotos: [],
    shoot: "writing",
    phase: null,
    status: null,
    shootError: null,
    isRendering: false,
    order: null,
    actor: null,
    primary: "portrait",
    description: "",
    bible: "",
    notes: "",
    voiceTab: "record",
    recording: null,
    sample: null,
  }));
}

/** The photos of all filled slots, in their order. */
export function photosOf({ photos }: Person): string[] {
  return photos.filter((photo) => photo !== null);
}
