import { type EffectQueueItem, pictureOfClip } from "../../../common/edit/effect-queue.ts";
import type { Clip, Sequence } from "../../../common/edit/timeline.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { fileOfClip } from "../../stores/timeline/clip-file.ts";
import { allClips } from "../../stores/timeline/sequences.ts";

/** A picture and the sound that is linked with it are one clip here, and so are two pieces that show the same. */
export function clipsForEffects(sequence: Sequence, clipIds: readonly string[]): EffectQueueItem[] {
  const items = allClips(sequence)
    .filter(({ id, linkedVideoClipId = "" }) => clipIds.includes(id) && !clipIds.includes(linkedVideoClipId))
    .flatMap((clip) => effectItem(clip) ?? []);
  return [...new Map(items.map((item) => [pictureOfClip(item), item])).values()];
}

function effectItem(clip: Clip): EffectQueueItem | undefined {
  const { sourceType, sourceId, sourceIn, timelineIn, timelineOut } = clip;
  const filePath = fileOfClip({ sourceType, sourceId });
  if (!filePath || sourceType === "audio" || sourceType === "nested_sequence") return;
  const take = useTakesStore.getState().getTakeById(sourceId);
  const name = take
    ? shownHeading(take.metadata.sceneHeading) || `Take ${take.takeNumber}`
    : useImportedMediaStore.getState().getVideoById(sourceId)!.name;
  const duration = timelineOut - timelineIn;
  const part = { from: sourceIn, to: sourceIn + duration };
  return { id: sourceId, type: sourceType, name, duration, filePath, part };
}
