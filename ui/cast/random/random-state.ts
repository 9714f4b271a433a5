import { createStore, type StoreApi } from "zustand/vanilla";
import type { Actor } from "../../stores/cast.ts";

export interface RandomState {
  /** Who the random actor would be if nothing came. */
  nobody: Partial<Actor> | null;
  /** The position of the text that is shown. */
  text: number;
}

export function createRandomState(): StoreApi<RandomState> {
  return createStore<RandomState>(() => ({ nobody: null, text: -1 }));
}
