import { createStore, type StoreApi } from "zustand/vanilla";
import type { Actor } from "../../stores/cast.ts";

/** The random actor who is being made. */
export interface RandomRun {
  /** Who it would be if nothing came. */
  nobody: Partial<Actor>;
  found: Partial<Actor>;
  /** Once they are in the library. What comes later goes there. */
  actorId: string | null;
  isCancelled: boolean;
  /** What is paid for and isn't there yet. */
  orders: { face?: string; voice?: { order: string; name: string; description: string } };
}

export interface RandomState {
  run: RandomRun | null;
  /** The position of the text that is shown. */
  text: number;
}

export function createRandomState(): StoreApi<RandomState> {
  return createStore<RandomState>(() => ({ run: null, text: -1 }));
}
