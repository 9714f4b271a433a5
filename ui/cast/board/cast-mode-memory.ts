import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import type { AuditionRun } from "../auditions/runs.ts";
import {
  baseCenterState,
  type CastCenterState,
  keepCastCenterState,
  loadCastCenterState,
} from "./center-state.ts";

/** What the room still knows when its user comes back from another one. */
export interface CastModeMemory {
  centerState: CastCenterState;
  /** The audition that was watched last, by film and scene. */
  lastAuditionByScene: Record<string, string>;
  /** Auditions that are being filmed, and those that failed until their scene is tried again. */
  runs: readonly AuditionRun[];
}

export const useCastModeMemory = createStore<CastModeMemory>(() => ({
  centerState: loadCastCenterState(),
  lastAuditionByScene: {},
  runs: [],
}));

/** The one way to show something else in the middle. */
export function setCenterState(centerState: CastCenterState): void {
  keepCastCenterState(centerState);
  useCastModeMemory.setState({ centerState });
}

/** Shows a new actor or a profile; what was there before comes back afterwards. */
export function coverCenter(
  cover: { type: "createActor" } | { type: "actorProfile"; actorId: string },
): void {
  const { centerState } = useCastModeMemory.getState();
  setCenterState({ ...cover, previousState: baseCenterState(centerState) });
}

export function uncoverCenter(): void {
  setCenterState(baseCenterState(useCastModeMemory.getState().centerState));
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
