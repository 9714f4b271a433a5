import { uniqueTime } from "../../../common/identifiers.ts";
import { failure, type Result } from "../../../common/result.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { remembered } from "../../kit/remembered.ts";
import { createStore } from "../../stores/create-store.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { saveTakesNow, useTakesStore } from "../../stores/takes.ts";
import { markNew } from "../takes/new-takes.ts";

/** A swap takes minutes and is paid for. It goes on whatever the film-maker does meanwhile, and is known until its take
 *  is recorded, also after a restart. */
interface FaceSwap {
  swapId: number;
  projectPath: string;
  /** The one that gets another face. */
  take: TakeRecord;
}

const kept = remembered<FaceSwap[]>("qvtr:face-swaps", []);

export interface SwapState {
  swapId: number;
  /** Where it stands; nothing any more once it has ended. */
  message?: string;
  error?: string;
}

/** The latest swap of each take, by the take's id. */
export const useFaceSwaps = createStore<{ ofTake: Record<string, SwapState> }>(() => ({ ofTake: {} }));

function show({ take, swapId }: FaceSwap, state: Omit<SwapState, "swapId">): void {
  useFaceSwaps.setState(({ ofTake }) => ({ ofTake: { ...ofTake, [take.id]: { swapId, ...state } } }));
}

/** Keeps up with the swaps, and takes up those of which an earlier window saw no end. */
export function followFaceSwaps(): () => void {
  for (const swap of kept.read()) {
    show(swap, { message: "A face swap of this take is on its way…" });
    void takeUp(swap, idOfFilmAt(swap.projectPath));
  }
  return onStudioEvent("effects:face-swap-progress", ({ swapId, message }) => {
    const swap = kept.read().find((one) => one.swapId === swapId);
    if (swap) show(swap, { message });
  });
}

/** Orders another face for a take. One take gets one face at a time. */
export async function applyFaceSwap(
  take: TakeRecord,
  faceImagePath: string,
  onAdded: (takeId: string) => void,
): Promise<void> {
  if (useFaceSwaps.getState().ofTake[take.id]?.message) return;
  const { currentProject, selectedSceneNumber: view } = useProjectStore.getState();
  const film = projectToken();
  const swap = { swapId: uniqueTime(), projectPath: currentProject?.path ?? "", take };
  if (!swap.projectPath) return show(swap, { error: "Save your project first" });

  kept.write([...kept.read(), swap]);
  show(swap, { message: "Uploading and processing…" });
  const answer = await ask(swap, { faceImagePath }).catch(failure);
  if (answer.success) {
    return record(swap, film, answer.videoPath, (takeId) => {
      if (useProjectStore.getState().selectedSceneNumber === view) onAdded(takeId);
      else {
        const sceneNumber = view ?? take.sceneNumber;
        useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber, takeId });
      }
    });
  }
  show(swap, { error: answer.error || "Face swap failed" });
  // It may have been ordered all the same, and come later.
  await takeUp(swap, film);
}

/** Waits for a swap that was ordered before. */
async function takeUp(swap: FaceSwap, film: string | null): Promise<void> {
  // Without an answer nothing is known, and the next start of the window asks again.
  const answer = await ask(swap, { isOrdered: true }).catch(() => null);
  if (!answer) return;
  if (answer.success) return record(swap, film, answer.videoPath);
  forget(swap);
  const state = useFaceSwaps.getState().ofTake[swap.take.id];
  if (state?.swapId === swap.swapId && state.message) show(swap, { error: answer.error });
}

/** The scene whose take gets this video, or has got it. Unknown when the window forgot what was ordered. */
export function sceneOfSwap(video: string): number | undefined {
  const swap = kept.read().find(({ swapId }) => video.includes(`fx-faceswap-${swapId}-`));
  const { takes } = useTakesStore.getState();
  return (swap?.take ?? takes.find(({ metadata }) => metadata.filePath === video))?.sceneNumber;
}

function ask(
  { swapId, projectPath, take }: FaceSwap,
  how: { faceImagePath: string } | { isOrdered: true },
): Promise<Result<{ videoPath: string }>> {
  const { filePath: videoPath, sceneNumber } = take.metadata;
  return bridge()!.effectsApplyFaceSwap({
    faceImagePath: "",
    ...how,
    videoPath,
    sceneNumber,
    projectPath,
    swapId,
  });
}

function record(
  swap: FaceSwap,
  film: string | null,
  videoPath: string,
  onAdded?: (takeId: string) => void,
): Promise<void> {
  return inItsFilm(film, () => {
    const { takes, addTake } = useTakesStore.getState();
    if (!takes.some(({ metadata }) => metadata.filePath === videoPath)) {
      const takeId = addTake(withNewFace(swap.take, videoPath));
      saveTakesNow();
      markNew(takeId);
      onAdded?.(takeId);
    }
    forget(swap);
    show(swap, {});
  });
}

function forget({ swapId }: FaceSwap): void {
  kept.write(kept.read().filter((swap) => swap.swapId !== swapId));
}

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
