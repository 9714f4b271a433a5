import { useMemo } from "react";
import type { TakeRecord } from "../../../common/takes.ts";
import { useTakesStore } from "../../stores/takes.ts";

/** How far a scene is shot. */
export interface SceneStripStatus {
  totalTakes: number;
  greenTakes: number;
  redTakes: number;
}

const unshot: SceneStripStatus = { totalTakes: 0, greenTakes: 0, redTakes: 0 };

export function useStripStatuses(): (sceneNumber: number) => SceneStripStatus {
  const takes = useTakesStore((state) => state.takes);
  const statuses = useMemo(() => countTakes(takes), [takes]);
  return (sceneNumber) => statuses.get(sceneNumber) ?? unshot;
}

function countTakes(takes: readonly TakeRecord[]): Map<number, SceneStripStatus> {
  const statuses = new Map<number, SceneStripStatus>();
  for (const { sceneNumber, metadata } of takes) {
    const { totalTakes, greenTakes, redTakes } = statuses.get(sceneNumber) ?? unshot;
    statuses.set(sceneNumber, {
      totalTakes: totalTakes + 1,
      greenTakes: greenTakes + Number(metadata.rating === "green"),
      redTakes: redTakes + Number(metadata.rating === "red"),
    });
  }
  return statuses;
}

export function usePickupCount(): number {
  return useTakesStore((state) => state.takes.filter(({ metadata }) => metadata.isPickupShot).length);
}
