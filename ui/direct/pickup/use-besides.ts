import { useEffect, useState } from "react";
import type { BesidesFilming } from "../../../common/direct/besides-filming.ts";
import { bridge } from "../../bridge.ts";
import type { PickupScriptShootRequest } from "./pickup-shot-modal.tsx";
import { packScriptPickup } from "./shoot-pickup.ts";

/** What a passage of the script has painted for it before it is filmed; undefined while nobody knows. */
export function useBesides(
  shot: PickupScriptShootRequest | null,
  sceneNumber: number | null,
): BesidesFilming | undefined {
  const [besides, setBesides] = useState<BesidesFilming>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the shot changes what is painted.
  useEffect(() => {
    setBesides(undefined);
    if (!shot) return;
    let isCurrent = true;
    void bridge()
      ?.besidesFilming(packScriptPickup(shot, sceneNumber))
      .then((answer) => isCurrent && setBesides(answer))
      .catch((error) => console.error("[pickup]", error));
    return () => {
      isCurrent = false;
    };
  }, [shot?.videoModel, shot?.openingFramePath, sceneNumber]);
  return besides;
}
