import type { Failure } from "../../../common/result.ts";
import { sceneTitle } from "../../../common/screenplay/scene-numbers.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { dayOf } from "../../../common/words.ts";
import { bridge } from "../../bridge.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { placeOrder } from "../../film/place-order.ts";
import { keepRestyledClip } from "../../film/restyled-clips.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { saveTakesNow, useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { markNew } from "../takes/new-takes.ts";

/** Orders another face for a take. One take gets one face at a time. */
export async function applyFaceSwap(take: TakeRecord, faceImagePath: string): Promise<void> {
  const { filePath: videoPath, sceneNumber } = take.metadata;
  const shownIn = useProjectStore.getState().selectedSceneNumber ?? take.sceneNumber;
  const unsaved: Failure = { success: false, error: "Save your project first" };
  await placeOrder({ kind: "swap", place: take.id, about: { take, shownIn } }, async (address) => {
    const { projectPath } = address;
    if (!projectPath) return unsaved;
    const request = { videoPath, faceImagePath, sceneNumber, projectPath };
    return bridge()!.effectsApplyFaceSwap(request, address);
  });
}

/** The take stays as it is, and the one with the new face stands beside it. */
export const takeInFaceSwap: TakeIn<"swap"> = ({ about: { take, shownIn }, answer }, wasAway) => {
  const videoPath = answer?.success && answer.videoPath;
  if (!take) {
    const name = `New face ${dayOf(Date.now())}`;
    if (videoPath) keepRestyledClip({ name, filePath: videoPath, duration: 0 });
    return { text: "In the Clip Bin", room: "edit" };
  }
  const { takes, addTake } = useTakesStore.getState();
  if (videoPath && !takes.some(({ metadata }) => metadata.filePath === videoPath)) {
    const takeId = addTake(withNewFace(take, videoPath));
    saveTakesNow();
    markNew(takeId);
    if (!wasAway) {
      const sceneNumber = shownIn ?? take.sceneNumber;
      useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber, takeId });
    }
  }
  const { id: swappedTakeId, sceneNumber } = take;
  const text = sceneTitle(useProductionStore.getState().scenes, sceneNumber);
  // Only there stands why it has failed. Whoever has waited for some minutes may have closed it.
  const isClosed = !videoPath && useDirectRoom.getState().swappedTakeId !== swappedTakeId;
  const open = isClosed ? () => useDirectRoom.setState({ swappedTakeId }) : undefined;
  return { text, room: "direct", sceneNumber, open };
};

function withNewFace(take: TakeRecord, filePath: string): Omit<TakeRecord, "id" | "createdAt"> {
  const { id, sceneNumber, segmentNumber, takeNumber } = take;
  const { thumbnailPath: _, ...metadata } = take.metadata;
  return {
    ...{ sceneNumber, segmentNumber, takeNumber },
    metadata: {
      ...metadata,
      filePath,
      sourceTakeId: id,
      fxBadge: "face-swap",
      fxCount: (metadata.fxCount ?? 0) + 1,
      rating: "unrated",
      createdAt: new Date().toISOString(),
    },
  };
}
