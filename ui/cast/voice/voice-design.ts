import { createStore, type StoreApi } from "zustand/vanilla";

/** Voices that are designed from the form, for a described actor and for a real person. */
export interface VoiceDesign {
  /** Their panel lies over the form. */
  isOpen: boolean;
}

export function createVoiceDesign(): StoreApi<VoiceDesign> {
  return createStore<VoiceDesign>(() => ({ isOpen: false }));
}
