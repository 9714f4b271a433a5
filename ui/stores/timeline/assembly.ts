import { nearestFrame } from "../../../common/edit/frames.ts";
import type { Sequence } from "../../../common/edit/timeline.ts";
import type { SceneRecord } from "../../../common/production.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { newSequence } from "./new-sequence.ts";
import { placeClip } from "./placing.ts";

/** A sequence for each scene that was shot, holding its best take. */
export function assembleScenes(scenes: readonly SceneRecord[], takes: readonly TakeRecord[]): Sequence[] {
  return scenes.flatMap(({ number }, index) => {
    const take = bestTake(takes.filter((each) => each.sceneNumber === number));
    if (!take) return [];
    const name = `Scene ${index + 1}`;
    const duration = nearestFrame(take.metadata.duration) || 5;
    const clip = {
      sourceType: "take" as const,
      sourceId: take.id,
      timelineIn: 0,
      timelineOut: duration,
      sourceIn: 0,
      sourceOut: duration,
      name: `${name} Take ${take.takeNumber}`,
      isDisabled: false,
    };
    return placeClip(newSequence(name, false, number), "v1", clip);
  });
}

function bestTake(takes: readonly TakeRecord[]): TakeRecord | undefined {
  const newestFirst = takes.toSorted((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
  return (
    newestFirst.find((take) => take.metadata.rating === "green") ??
    newestFirst.find((take) => take.metadata.rating === "yellow") ??
    newestFirst[0]
  );
}
