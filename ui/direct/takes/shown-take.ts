import { useMemo } from "react";
import type { TakeRecord } from "../../../common/takes.ts";
import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { takesIn } from "./scene-takes.ts";

/** The pickup shot that was chosen among all of them, by its take's id. */
export const useTravellingPickup = createStore<{ takeId: string | null }>(() => ({ takeId: null }));

export function useShownTake(): TakeRecord | undefined {
  const takes = useTakesStore((state) => state.takes);
  const view = useProjectStore((state) => state.selectedSceneNumber);
  const selectedTakeId = useDirectRoom((state) => state.selectedTakeId);
  const travelling = useTravellingPickup((state) => state.takeId);
  return useMemo(
    () => takeOnMonitor(takes, view, selectedTakeId, travelling),
    [takes, view, selectedTakeId, travelling],
  );
}

/** The take on the monitor: the chosen one, else the last of the scene. A pickup shot that was chosen among all of them
 *  goes along to every scene. */
export function takeOnMonitor(
  takes: readonly TakeRecord[],
  view: number | null,
  selectedTakeId: string | null,
  travelling: string | null,
): TakeRecord | undefined {
  const ofView = takesIn(view, takes);
  const selected = takes.find(({ id }) => id === selectedTakeId);
  // With another face it is the same shot.
  const isTravelling =
    selected && travelling !== null && [selected.id, selected.metadata.sourceTakeId].includes(travelling);
  return selected && (isTravelling || ofView.includes(selected)) ? selected : ofView.at(-1);
}
