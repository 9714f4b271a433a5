import { useDirectRunStore } from "../stores/direct-run.ts";

/** Whether a scene is being filmed, or is about to be. */
export function useIsFilming(): boolean {
  return useDirectRunStore(({ actionGeneration: run }) => Boolean(run && run.phase !== "done" && !run.error));
}
