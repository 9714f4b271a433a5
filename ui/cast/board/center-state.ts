import { remembered } from "../../kit/remembered.ts";
import { idOfFilmAt } from "../../stores/film.ts";

/** What the middle of the room shows. */
export type CastCenterState =
  | BaseCenterState
  | { type: "actorProfile"; actorId: string; previousState: BaseCenterState }
  | { type: "createActor"; previousState: BaseCenterState };

export type BaseCenterState =
  | { type: "empty" }
  | {
      type: "roleDetail";
      characterId: string;
      /** The scene that was open before. */
      scene?: LoadedScene;
    }
  | LoadedScene;

export interface LoadedScene {
  type: "sceneLoaded";
  sceneNumber: number;
  /** The audition that was asked for. */
  initialAuditionId?: string;
}

/** What is shown again when a profile or a new actor is left. */
export function baseCenterState(state: CastCenterState): BaseCenterState {
  return "previousState" in state ? state.previousState : state;
}

/** Only a loaded scene comes back after a restart, and only into its film. */
const kept = remembered<(LoadedScene & { film?: string | null }) | null>(
  "qvtr_cast_centerState",
  null,
  (kept) => {
    const state = Object(kept) as LoadedScene;
    return state.type === "sceneLoaded" && typeof state.sceneNumber === "number" ? state : null;
  },
);

/** `film` is the one that it belongs to, as `projectToken()` will name it. */
export function loadCastCenterState(): { centerState: BaseCenterState; film: string | null } {
  const { film, ...centerState } = kept.read() ?? {};
  if (!film || !("type" in centerState)) return { centerState: { type: "empty" }, film: null };
  return { centerState, film: idOfFilmAt(film) };
}

export function keepCastCenterState(state: CastCenterState, film: string | null): void {
  if (state.type === "sceneLoaded") kept.write({ ...state, film });
  else kept.forget();
}
