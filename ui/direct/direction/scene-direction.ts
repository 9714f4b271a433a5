import { sceneKey } from "../../../common/continuity.ts";
import { useProjectStore } from "../../stores/project.ts";
import type { ActionNotes } from "../room-state.ts";

/** What the next take of a scene is to be like: one text, wherever it is typed, that stays until somebody changes it. */
export function useSceneDirection(sceneNumber: number): string {
  return useProjectStore(
    ({ sceneContinuity }) => sceneContinuity[sceneKey(sceneNumber)]?.directorNotes ?? "",
  );
}

export function directScene(sceneNumber: number, text: string): void {
  useProjectStore.getState().setDirectorNotes(sceneKey(sceneNumber), text);
}

/** The same for a request, where nothing has no say. */
export function sceneDirection(sceneNumber: number | null): string | undefined {
  const { sceneContinuity } = useProjectStore.getState();
  return (sceneNumber !== null && sceneContinuity[sceneKey(sceneNumber)]?.directorNotes?.trim()) || undefined;
}

/** The direction and the words for the departments, as a take is ordered with them. */
export function inWords({ directorNotes, castNotes, dpNotes, setNotes }: ActionNotes): string | undefined {
  const parts = [
    directorNotes,
    castNotes && `Cast: ${castNotes}`,
    dpNotes && `DP: ${dpNotes}`,
    setNotes && `Set: ${setNotes}`,
  ];
  return parts.filter(Boolean).join(". ") || undefined;
}
