import type { TakeRecord } from "../../common/takes.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";

/** Shows a scene in the Direct tab, with one of its takes where one is named. */
export function goToTake(sceneNumber: number, takeId?: string): void {
  if (takeId) useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber, takeId });
  const { setAppMode, setSelectedScene } = useProjectStore.getState();
  setAppMode("direct");
  setSelectedScene(sceneNumber);
}

/** A take that doesn't say when it was made counts as the oldest. */
export function newestFirst(takes: TakeRecord[]): TakeRecord[] {
  const madeAt = ({ metadata }: TakeRecord) => Date.parse(metadata.createdAt) || 0;
  return takes.toSorted((one, other) => madeAt(other) - madeAt(one));
}
