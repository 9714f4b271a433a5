import {
  effectOf,
  nameOfTake,
  playableFile,
  type TakeRating,
  type TakeRecord,
} from "../../../common/takes.ts";
import { bridge } from "../../bridge.ts";
import { ratingWords } from "../../kit/rating.tsx";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { saveTakesNow, useTakesStore } from "../../stores/takes.ts";
import { useDirectRoom } from "../room-state.ts";
import { pickupsView, takesIn } from "./scene-takes.ts";
import { useTravellingPickup } from "./shown-take.ts";

/** Rates a take. A great one gives its frames to the lookbook, and where it is of the key scene it is offered as the look
 *  of the whole film. */
export async function changeTakeRating(take: TakeRecord, rating: TakeRating): Promise<void> {
  if (take.metadata.rating === rating) return;
  useTakesStore.getState().updateTakeRating(take.id, rating);
  saveTakesNow();
  const videoPath = playableFile(take);
  if (rating !== "green" || !videoPath) return;

  const { sceneNumber } = take;
  const film = projectToken();
  const isOfKeyScene = useProjectStore.getState().keyScene?.sceneNumber === sceneNumber;
  try {
    const label = isOfKeyScene ? "keyscene" : "lookbook";
    const frames = await bridge()?.extractReferenceFrames({ videoPath, sceneNumber, label });
    if (!frames?.success) throw new Error(frames?.error);
    ifSameProject(film, () => {
      useProjectStore.getState().addLookbookFrames(sceneNumber, frames.framePaths);
      const { wide, mid, closeup } = frames;
      if (!isOfKeyScene || !wide || !mid || !closeup) return;
      console.log("[director] Key scene GREEN rated — prompting to lock as film look");
      useDirectRoom.setState({ lookOffer: { wide, mid, closeup } });
    });
  } catch (error) {
    console.warn("[director] Frame extraction failed (non-critical):", error);
  }
}

/** Versions of a take with an effect, among the takes of its list. */
export function fxVersionsOf(take: TakeRecord, takes: readonly TakeRecord[]): TakeRecord[] {
  return takes.filter(({ metadata }) => metadata.sourceTakeId === take.id);
}

/** Forgets takes; their videos stay on the disk. */
export function removeTakes(takes: readonly TakeRecord[]): void {
  const { removeTake } = useTakesStore.getState();
  for (const { id } of takes) removeTake(id);
  saveTakesNow();
  const { selectedTakeId } = useDirectRoom.getState();
  if (takes.some(({ id }) => id === selectedTakeId)) selectTake(null);
}

/** A take is watched at leisure, and judged. */
export function reviewTake(takeId: string): void {
  selectTake(takeId);
  useDirectRoom.setState({ isReviewOpen: true });
}

/** What a press on a take's rating sign does. */
export function wordsToReview(take: TakeRecord): string {
  const name = nameOfTake(take) + effectOf(take, useTakesStore.getState().takes);
  return `${ratingWords[take.metadata.rating] ?? ratingWords.unrated} — watch and rate ${name}`;
}

/** Puts a take on the monitor. */
export function selectTake(selectedTakeId: string | null): void {
  const { selectedSceneNumber: view } = useProjectStore.getState();
  const ofView = takesIn(view, useTakesStore.getState().takes);
  // The review of a pickup shot lists all of them, whatever scene is selected.
  const isAmongPickups = view === pickupsView || !ofView.some(({ id }) => id === selectedTakeId);
  useTravellingPickup.setState({ takeId: isAmongPickups ? selectedTakeId : null });
  useDirectRoom.setState({ selectedTakeId, marks: {} });
}
