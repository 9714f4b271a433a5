import { createStore, type StoreApi } from "zustand/vanilla";

/** The face of a described actor. */
export interface Look {
  /** What lies over the form at the moment. */
  step: "generating" | "result" | null;
  /** The last one that was made, also when a later try failed: it is paid for. */
  headshotPath: string | null;
  error: string | null;
  isAccepted: boolean;
}

export function createLook(): StoreApi<Look> {
  return createStore<Look>(() => ({ step: null, headshotPath: null, error: null, isAccepted: false }));
}
