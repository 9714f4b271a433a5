import { remembered } from "../../kit/remembered.ts";

/** What the middle of the room shows. */
export type CastCenterState =
  | BaseCenterState
  | { type: "actorProfile"; actorId: string; previousState: BaseCenterState }
  | { type: "createActor"; previousState: BaseCenterState };

export type BaseCenterState =
  | { type: "empty" }
  | { type: "roleDetail"; characterId: string }
  | {
      type: "sceneLoaded";
      sceneNumber: number;
      /** The audition that was asked for. */
      initialAuditionId?: string;
    };

/** What is shown again when a profile or a new actor is left. */
export function baseCenterState(state: CastCenterState): BaseCenterState {
  return "previousState" in state ? state.previousState : state;
}

/** Only a loaded scene comes back after a restart. */
const kept = remembered<BaseCenterState>("qvtr_cast_centerState", { type: "empty" }, (kept) => {
  const state = Object(kept) as BaseCenterState;
  return state.type === "sceneLoaded" && typeof state.sceneNumber === "number" ? state : { type: "empty" };
});

export const loadCastCenterState = kept.read;

export function keepCastCenterState(state: CastCenterState): void {
  if (state.type === "sceneLoaded") kept.write(state);
  else kept.forget();
}
