import { create, type StateCreator } from "zustand";

/** A store whose subscribers hear of real changes only: setting fields to what they are already says nothing, so
 *  it neither draws anything again nor makes the film look unsaved. */
export function createStore<State extends object>(describe: StateCreator<State>) {
  return create<State>((set, get, store) => {
    const change = ((partial: Partial<State> | ((state: State) => Partial<State>), replace?: true) => {
      const state = get();
      const next = typeof partial === "function" ? partial(state) : partial;
      const changes = Object.entries(next).some(
        ([field, value]) => !Object.is(value, state[field as keyof State]),
      );
      if (changes || replace) set(next as State, replace as true);
    }) as typeof set;
    store.setState = change;
    return describe(change, get, store);
  });
}
