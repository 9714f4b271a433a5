import { createStore, type StoreApi } from "zustand/vanilla";

/** Voices that are designed from the form, for a described actor and for a real person. */
export interface VoiceDesign {
  /** Their panel lies over the form. */
  isOpen: boolean;
  isDesigning: boolean;
  /** What the present voices were designed from. */
  prompt: string | null;
}

export function createVoiceDesign(): StoreApi<VoiceDesign> {
  return createStore<VoiceDesign>(() => ({ isOpen: false, isDesigning: false, prompt: null }));
}
