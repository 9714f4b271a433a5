import { useEffect, useState } from "react";
import type { BesidesFilming } from "../../../common/direct/besides-filming.ts";
import { bridge } from "../../bridge.ts";
import { useDirectRoom } from "../room-state.ts";
import type { PickupScriptShootRequest, PickupShootRequest } from "./pickup-shot-modal.tsx";
import { packPromptPickup, packScriptPickup, preparesCast } from "./shoot-pickup.ts";

/** What is painted for a pickup shot before it is filmed; undefined while nobody knows. */
export function useBesides(
  shot: PickupShootRequest | PickupScriptShootRequest,
  sceneNumber: number | null,
): BesidesFilming | undefined {
  const isFromScript = "passage" in shot;
  const isWaiting = useDirectRoom((state) => state.waitingAction !== null);
  const [besides, setBesides] = useState<BesidesFilming>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the shot changes what is painted.
  useEffect(() => {
    setBesides(undefined);
    if (!isFromScript && !preparesCast(shot)) return;
    let isCurrent = true;
    void bridge()
      ?.besidesFilming(
        isFromScript ? packScriptPickup(shot, sceneNumber) : packPromptPickup(shot, sceneNumber),
      )
      .then((answer) => isCurrent && setBesides(answer))
      .catch((error) => console.error("[pickup]", error));
    return () => {
      isCurrent = false;
    };
  }, [isFromScript, shot.videoModel, shot.openingFramePath, sceneNumber, isWaiting]);
  return besides;
}
