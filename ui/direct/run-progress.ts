import { useDirectRunStore } from "../stores/direct-run.ts";
import { useCurrentRun } from "./room-state.ts";

/** Whether a scene is being filmed, or is about to be. */
export function useIsFilming(): boolean {
  return useDirectRunStore(({ actionGeneration: run }) => Boolean(run && run.phase !== "done" && !run.error));
}

/** Whether it is this scene of the open film. */
export function useIsFilmed(sceneNumber: number): boolean {
  const isFilming = useIsFilming();
  const isItsTurn = useDirectRunStore((state) => state.actionGeneration?.sceneNumber === sceneNumber);
  const isElsewhere = useCurrentRun((state) => state.otherFilm !== null);
  return isFilming && isItsTurn && !isElsewhere;
}
