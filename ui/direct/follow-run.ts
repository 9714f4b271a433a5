import { blankScene, sceneKey } from "../../common/continuity.ts";
import { withLearned } from "../../common/direct/learned-cast.ts";
import type { OpeningFrameSavedEvent, RunAddress, SceneLearnedEvent } from "../../common/direct/run.ts";
import type { Order } from "../../common/orders.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import type { TakeIn } from "../film/follow-orders.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { projectReady } from "../film/loading.ts";
import { onOrdersChange, ordersEverywhere, ordersOf } from "../film/orders.ts";
import { isTextField } from "../kit/is-text-field.ts";
import { isModalOpen } from "../kit/layers.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { idOfFilmAt, ifSameProject, projectToken } from "../stores/film.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { fireWindowEvent } from "../window-events.ts";
import { inWords } from "./direction/scene-direction.ts";
import { useCurrentRun, useDirectRoom } from "./room-state.ts";
import { otherFilmOf, takeInWork, viewOf } from "./run-progress.ts";
import { recordTake } from "./takes/record-take.ts";

/** Keeps the room in step with what is filmed, and with what that tells of its scene. */
export function followRenders(): () => void {
  const stops = [
    onOrdersChange(showRun),
    useProjectStore.subscribe(({ selectedSceneNumber }, before) => {
      if (selectedSceneNumber !== before.selectedSceneNumber) showRun();
    }),
    onStudioEvent("director:progress", (progress) => {
      if (progress.phase !== "warning") return;
      const { sceneNumber, message } = progress;
      ifSameProject(filmOf(progress), () =>
        useDirectRunStore.getState().setVoiceWarning({ sceneNumber, message }),
      );
    }),
    onStudioEvent("scene:anchor-saved", addFirstFrame),
    onStudioEvent("scene:learned", (event) => void takeInLearned(event)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function showRun(): void {
  const order = takeInWork();
  const { order: before } = useCurrentRun.getState();
  if (order === before) return;
  const run = useDirectRunStore.getState();
  if (order) {
    useCurrentRun.setState({ order });
    // The window only knows the scenes of the open film.
    const sceneNumber = otherFilmOf(order) ? 0 : (order.about.ordered.sceneNumber ?? 0);
    if (order.id !== before?.id || run.actionGeneration?.sceneNumber !== sceneNumber) {
      run.startActionGeneration(sceneNumber);
    }
    const { progress, isLate } = order;
    if (progress?.phase && !["warning", "done", "error"].includes(progress.phase)) {
      const { segment, totalSegments } = progress as { segment?: number; totalSegments?: number };
      run.updateActionProgress(progress.phase, segment, totalSegments);
    } else if (isLate) run.updateActionProgress("shooting");
  } else {
    // The boxes of the room take words again as soon as the run ends.
    useCurrentRun.setState({ order, mayReview: !isBusyElsewhere() });
    run.clearActionGeneration();
    const ended = ordersEverywhere("take").find(({ id }) => id === before?.id);
    if (ended?.answer) endRun(ended);
  }
}

function endRun({ about, answer }: Order<"take">): void {
  const success = answer?.success === true;
  const error = answer?.success === false ? answer.error : undefined;
  endPipeline({ success, videoPath: success ? answer.takes[0]?.videoPath : undefined, error });
  const { currentProject, animationStyleId } = useProjectStore.getState();
  const hasProductionStyle = Boolean(currentProject?.settings.directingStyle || animationStyleId);
  fireWindowEvent(about.ordered.isPickupShot ? "pickup_render_complete" : "video_render_complete", {
    success,
    hasProductionStyle,
  });
}

/** Whoever waits for the run hears of its end once. */
export function endPipeline(outcome: Parameters<NonNullable<typeof appBridge.onPipelineComplete>>[0]): void {
  const tell = appBridge.onPipelineComplete;
  appBridge.onPipelineComplete = null;
  tell?.(outcome);
}

/** Enters what was filmed into the list of takes, and shows it to whoever has waited for it. */
export const takeInTake: TakeIn<"take"> = (order, wasAway) => {
  const { about, answer, setback } = order;
  const { sceneNumber = 0, sceneHeading, isPickupShot } = about.ordered;
  if (answer?.success) {
    const takes = answer.takes.flatMap((take) => recordTake(take, about.ordered) ?? []);
    const last = takes.at(-1);
    void bridge()?.clearPipelineResult();
    void findNewHeadshots();
    if (!last) return null;
    if (!setback) {
      leaveReference(order);
      leaveDirection(order);
    }
    if (!wasAway) {
      if (setback) useDirectRoom.setState({ localError: setback.error });
      else if (about.isChain) useScreenplayStore.getState().clearChainedScenes();
      showTake(last, viewOf(order), !setback);
    }
    if (isPickupShot) useDirectRoom.setState({ pickupSourceVideoPath: answer.takes.at(-1)?.videoPath });
  }
  const { scenes } = useProductionStore.getState();
  return {
    text: sceneTitle(scenes, sceneNumber, sceneHeading),
    ...({ room: "direct", sceneNumber: viewOf(order) } as const),
  };
};

/** A take brings its cast into the look first. */
async function findNewHeadshots(): Promise<void> {
  const film = projectToken();
  const headshots = await bridge()
    ?.productionLookScanResults()
    .catch(() => null);
  ifSameProject(film, () => headshots && useProjectStore.getState().setProductionLookResults(headshots));
}

/** The next take is no longer based on the earlier one that this one was based on. Pickup shots are based on none. */
function leaveReference({ about: { ordered, referenceSetAt } }: Order<"take">): void {
  const { getSceneContinuity, setSceneContinuity } = useProjectStore.getState();
  const key = sceneKey(ordered.sceneNumber ?? 0);
  const reference = getSceneContinuity(key)?.referenceTake;
  // Not `null`, as when somebody drops it: Undo would bring it back.
  if (reference && reference.setAt === referenceSetAt) setSceneContinuity(key, { referenceTake: undefined });
}

/** What was typed in the review is on film, if it still says the same. The other takes of a coverage may need it again. */
function leaveDirection({ id, about: { ordered } }: Order<"take">): void {
  const { sceneNumber = 0, notesBeforeTake } = ordered;
  const { inWork, failed } = ordersOf("take");
  const isNeeded = [...inWork, ...failed].some(
    (other) =>
      other.id !== id &&
      other.about.ordered.sceneNumber === sceneNumber &&
      other.about.ordered.notesBeforeTake === notesBeforeTake,
  );
  const { [sceneNumber]: typed, ...reviewDirections } = useDirectRoom.getState().reviewDirections;
  if (!isNeeded && typed && inWords(typed) === notesBeforeTake) useDirectRoom.setState({ reviewDirections });
}

/** The take waits on the monitor of its scene. Where that is in sight and nobody is disturbed by it, the review opens. */
function showTake(takeId: string, view: number, mayOpen: boolean): void {
  const isInSight = useProjectStore.getState().selectedSceneNumber === view;
  // While another take of the scene is being reviewed, the new one doesn't take its place.
  if (isInSight && useDirectRoom.getState().isReviewOpen) return;
  useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber: view, takeId });
  const { order, mayReview } = useCurrentRun.getState();
  if (isInSight && mayOpen && mayReview && !order) useDirectRoom.setState({ isReviewOpen: true });
}

/** Whoever is in another room, or in the middle of a word, is left there: a toast leads to the take. */
function isBusyElsewhere(): boolean {
  const { activeElement } = document;
  const isTyping = isTextField(activeElement) && !activeElement!.matches(":disabled");
  return useProjectStore.getState().appMode !== "direct" || isModalOpen() || isTyping;
}

/** The frame that a take began with now belongs to the scene, beside the one in use. */
function addFirstFrame({ sceneKey, anchorPath, ...run }: OpeningFrameSavedEvent): void {
  useCurrentRun.setState({ openingFrame: anchorPath });
  void inItsFilm(filmOf(run), () => useProjectStore.getState().addAnchorFrame(sceneKey, anchorPath, false));
}

/** It goes wherever the film goes, to a copy as well. A film that is opened later has it from the disk. */
async function takeInLearned({ projectPath, sceneKey, scene }: SceneLearnedEvent): Promise<void> {
  await projectReady();
  ifSameProject(filmOf({ projectPath }), () =>
    useProjectStore.setState(({ sceneContinuity }) => ({
      sceneContinuity: {
        ...sceneContinuity,
        [sceneKey]: withLearned(sceneContinuity[sceneKey] ?? blankScene, scene),
      },
    })),
  );
}

/** The `projectToken()` of the film that a run is for. A film that was never saved has no path, neither here nor in the
 *  main process. */
function filmOf({ projectPath }: Pick<RunAddress, "projectPath">): string | null {
  if (projectPath) return idOfFilmAt(projectPath);
  return useProjectStore.getState().currentProject?.path ? null : projectToken();
}
