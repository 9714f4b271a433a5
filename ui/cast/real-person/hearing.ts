import { createStore, type StoreApi } from "zustand/vanilla";

/** A line that is spoken with the recorded voice, before anything is saved. */
export interface Hearing {
  line: string;
  isBusy: boolean;
  error: string | null;
  /** What was spoken last. Hearing it again costs nothing. */
  spoken: { line: string; take: Blob; audioPath: string } | null;
}

export function createHearing(): StoreApi<Hearing> {
  return createStore<Hearing>(() => ({ line: "", isBusy: false, error: null, spoken: null }));
}
