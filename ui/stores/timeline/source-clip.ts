import { frameSeen, nearestFrame } from "../../../common/edit/frames.ts";
import type { NewClip } from "../../../common/edit/timeline.ts";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { effectOf, type TakeRecord } from "../../../common/takes.ts";
import { useImportedMediaStore } from "../imported-media.ts";
import { useMediaBinStore } from "../media-bin.ts";
import { useProductionStore } from "../production.ts";
import { useTakesStore } from "../takes.ts";

/** What the source viewer shows between its marks, as a clip that begins at the playhead. Nothing when no clip is
 *  shown, the marks enclose nothing, or nobody knows where it ends: a damaged video may not tell its length. */
export function markedSourceClip(playhead: number): NewClip | null {
  const { selectedSourceClipId, inPoint, outPoint } = useMediaBinStore.getState();
  if (!selectedSourceClipId) return null;
  const take = useTakesStore.getState().getTakeById(selectedSourceClipId);
  const video = take ? null : useImportedMediaStore.getState().getVideoById(selectedSourceClipId);
  const end = outPoint ?? take?.metadata.duration ?? video?.duration;
  if (!(take || video) || !end) return null;

  const start = nearestFrame(playhead);
  const sourceIn = frameSeen(inPoint ?? 0);
  const sourceOut = outPoint === null ? nearestFrame(end) : frameSeen(end);
  if (sourceOut <= sourceIn) return null;
  return {
    sourceType: take ? "take" : "imported_video",
    sourceId: selectedSourceClipId,
    timelineIn: start,
    timelineOut: start + sourceOut - sourceIn,
    sourceIn,
    sourceOut,
    name: take ? takeName(take) : video?.name || "Clip",
    isDisabled: false,
  };
}

export function takeName(take: TakeRecord): string {
  const { sceneNumber, takeNumber, metadata } = take;
  const { scenes } = useProductionStore.getState();
  const effect = effectOf(take, useTakesStore.getState().takes);
  return `${sceneName(scenes, sceneNumber, metadata.sceneHeading)} T${takeNumber}${effect}`;
}
