import { createStore } from "../../stores/create-store.ts";

/** What is chosen, dragged and open on the board. It ends with the visit to the room. */
export interface Board {
  /** Null until the user chooses one: meanwhile the tab goes by what the middle of the room shows. */
  tab: "scenes" | "actors" | null;
  selectedRoleId: string | null;
  selectedSceneNumber: number | null;
  /** An actor on the way from the library, from a role or from its shortlist. */
  draggedActor: { id: string; from: "library" | `role ${string}` | `shortlist ${string}` } | null;
  draggedSceneNumber: number | null;
  /** Whose profile lies over the room. */
  profileActorId: string | null;
  /** Whose vitals are being corrected. */
  vitalsActorId: string | null;
  /** "all", or exactly what an actor has there. */
  ethnicityFilter: string;
  /** Scenes whose casting is locked. */
  lockedScenes: readonly number[];
}

const start: Board = {
  tab: null,
  selectedRoleId: null,
  selectedSceneNumber: null,
  draggedActor: null,
  draggedSceneNumber: null,
  profileActorId: null,
  vitalsActorId: null,
  ethnicityFilter: "all",
  lockedScenes: [],
};

export const useBoard = createStore<Board>(() => start);

export function resetBoard(): void {
  useBoard.setState(start);
}

export function selectRole(id: string): void {
  useBoard.setState(({ selectedRoleId }) => ({
    selectedRoleId: selectedRoleId === id ? null : id,
    selectedSceneNumber: null,
  }));
}

export function selectScene(number: number): void {
  useBoard.setState(({ selectedSceneNumber }) => ({
    selectedSceneNumber: selectedSceneNumber === number ? null : number,
    selectedRoleId: null,
  }));
}

export function toggleLock(sceneNumber: number): void {
  useBoard.setState(({ lockedScenes }) => ({
    lockedScenes: lockedScenes.includes(sceneNumber)
      ? lockedScenes.filter((number) => number !== sceneNumber)
      : [...lockedScenes, sceneNumber],
  }));
}

export function resetSelection(): void {
  useBoard.setState({ selectedRoleId: null, selectedSceneNumber: null });
}
