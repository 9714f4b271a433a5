import { createStore, type StoreApi } from "zustand/vanilla";
import type { BuilderProfile, Ingredients } from "./profile.ts";

export type BuilderStep =
  "builder" | "headshot-generating" | "headshot-result" | "voice-generating" | "voice-result" | "preview";

export interface BuilderState extends Ingredients {
  step: BuilderStep;
  profile: BuilderProfile | null;
  /** The last one that was made, also when a later try failed: it is paid for. */
  headshotPath: string | null;
  /** All that were made, the oldest first. */
  faces?: string[];
  headshotError: string | null;
  /** What it was painted from. */
  paintedFrom: string | null;
  /** The face that is on its way. */
  painting: { prompt: string; order: string } | null;
  voiceDescription: string;
  /** Other voices are on their way. */
  isFindingVoices: boolean;
  /** The service would not keep the accepted voice. After a second refusal the actor goes on without one. */
  wasVoiceRefused: boolean;
}

export type Builder = StoreApi<BuilderState>;

export function createBuilder(): Builder {
  return createStore<BuilderState>(() => ({
    step: "builder",
    name: "",
    age: 28,
    gender: null,
    ethnicity: null,
    chips: [],
    profile: null,
    headshotPath: null,
    headshotError: null,
    paintedFrom: null,
    painting: null,
    voiceDescription: "",
    isFindingVoices: false,
    wasVoiceRefused: false,
  }));
}
