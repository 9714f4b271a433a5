import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import {
  baseCenterState,
  type CastCenterState,
  keepCastCenterState,
  loadCastCenterState,
} from "./center-state.ts";

/** What the room still knows when its user comes back from another one. */
export interface CastModeMemory {
  centerState: CastCenterState;
  /** Whose scene or role it shows: in another film the middle is empty. */
  film: string | null;
  /** The audition that was watched last, by film and scene. */
  lastAuditionByScene: Record<string, string>;
}

export const useCastModeMemory = createStore<CastModeMemory>(() => ({
  ...loadCastCenterState(),
  lastAuditionByScene: {},
}));

const empty: CastCenterState = { type: "empty" };

/** What the middle shows of the open film. */
export function centerOf({ centerState, film }: CastModeMemory): CastCenterState {
  return film === projectToken() ? centerState : empty;
}

export function useCenterState(): CastCenterState {
  // Another film may have other contents in the middle.
  useProjectStore(({ currentProject }) => currentProject?.id);
  return useCastModeMemory(centerOf);
}

/** The one way to show something else in the middle. */
export function setCenterState(centerState: CastCenterState): void {
  keepCastCenterState(centerState, useProjectStore.getState().currentProject?.path ?? null);
  useCastModeMemory.setState({ centerState, film: projectToken() });
}

/** Shows who a role is. The scene that was open comes back afterwards. */
export function openRole(characterId: string): void {
  const before = baseCenterState(centerOf(useCastModeMemory.getState()));
  const scene =
    before.type === "sceneLoaded" ? before : before.type === "roleDetail" ? before.scene : undefined;
  setCenterState({ type: "roleDetail", characterId, scene });
}

export function leaveRole(): void {
  const state = centerOf(useCastModeMemory.getState());
  setCenterState((state.type === "roleDetail" && state.scene) || empty);
}

/** Shows a new actor or a profile; what was there before comes back afterwards. */
export function coverCenter(
  cover: { type: "createActor" } | { type: "actorProfile"; actorId: string },
): void {
  setCenterState({ ...cover, previousState: baseCenterState(centerOf(useCastModeMemory.getState())) });
}

export function uncoverCenter(): void {
  const state = centerOf(useCastModeMemory.getState());
  if ("previousState" in state) setCenterState(state.previousState);
}

/** Opens the scene in which an audition was played, and plays it. */
export function watchAudition(auditionId: string, sceneNumber: number): void {
  rememberAudition(projectToken(), sceneNumber, auditionId);
  setCenterState({ type: "sceneLoaded", sceneNumber, initialAuditionId: auditionId });
}

export function rememberAudition(film: string | null, sceneNumber: number, auditionId: string): void {
  useCastModeMemory.setState(({ lastAuditionByScene }) => ({
    lastAuditionByScene: { ...lastAuditionByScene, [sceneIn(film, sceneNumber)]: auditionId },
  }));
}

export function sceneIn(film: string | null, sceneNumber: number): string {
  return `${film} ${sceneNumber}`;
}
