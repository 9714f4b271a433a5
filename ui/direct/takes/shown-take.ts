import type { TakeRecord } from "../../../common/takes.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useDirectRoom } from "../room-state.ts";
import { pickupsView, useTakesIn } from "./scene-takes.ts";

/** The take on the monitor: the chosen one, else the last of the scene. A pickup shot stays there whatever scene is
 *  selected. */
export function useShownTake(): TakeRecord | undefined {
  const takes = useTakesIn(useProjectStore((state) => state.selectedSceneNumber));
  const pickups = useTakesIn(pickupsView);
  const selectedTakeId = useDirectRoom((state) => state.selectedTakeId);
  return [...takes, ...pickups].find(({ id }) => id === selectedTakeId) ?? takes.at(-1);
}
