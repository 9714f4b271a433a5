import { createStore, type StoreApi } from "zustand/vanilla";
import type { BuilderProfile, Ingredients } from "./profile.ts";

export type BuilderStep = "builder" | "headshot" | "voice" | "preview";

export interface BuilderState extends Ingredients {
  step: BuilderStep;
  profile: BuilderProfile | null;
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
    voiceDescription: "",
    isFindingVoices: false,
    wasVoiceRefused: false,
  }));
}
