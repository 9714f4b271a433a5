import { blankScene, sceneKey } from "../../common/continuity.ts";
import { withLearned } from "../../common/direct/learned-cast.ts";
import type {
  DirectorPipelineState,
  DirectorProgressEvent,
  DirectorResult,
  OpeningFrameSavedEvent,
  RunAddress,
  SceneLearnedEvent,
} from "../../common/direct/run.ts";
import { projectNameOf } from "../../common/project.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { useFilmStatus } from "../film/film-status.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { projectReady } from "../film/loading.ts";
import { isTextField } from "../kit/is-text-field.ts";
import { isModalOpen } from "../kit/layers.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { idOfFilmAt, ifSameProject, projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { fireWindowEvent } from "../window-events.ts";
import { useCurrentRun, useDirectRoom } from "./room-state.ts";
import { type RunContext, rememberRun, runContext } from "./run-context.ts";
import { recordTake } from "./takes/record-take.ts";
import { pickupsView } from "./takes/scene-takes.ts";

/** Keeps the window in step with what is filmed: shows the running render, and records every take that arrives. */
export function followRenders(): () => void {
  // While a film is being opened, its end is waited for below.
  if (!useFilmStatus.getState().isLoading) takeUpQuietly();
  const stops = [
    onStudioEvent("director:progress", showProgress),
    onStudioEvent("director:pipeline-complete", (result) => void takeIn(result)),
    onStudioEvent("coverage:progress", (progress) => {
      useCurrentRun.setState({ coverageProgress: progress });
    }),
    onStudioEvent("scene:anchor-saved", addFirstFrame),
    onStudioEvent("scene:learned", (event) => void takeInLearned(event)),
    // The model host films on while the machine sleeps. Whoever orders again pays twice.
    onStudioEvent("system:did-wake", async () => {
      const run = await takeUpRun().catch(() => null);
      if (run?.isRunning || run?.pendingResult) return;
      const { actionGeneration, setActionError } = useDirectRunStore.getState();
      if (!actionGeneration || actionGeneration.phase === "done") return;
      setActionError("Render interrupted — machine woke from sleep. Click Generate to retry.");
    }),
    // Another film is open: what is filmed may be a scene of it, or still one of the last film.
    useFilmStatus.subscribe(({ isLoading }, before) => {
      if (before.isLoading && !isLoading) takeUpQuietly();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Asks how things stand, and makes up for what the window has missed because it was reloaded or slept. */
export async function takeUpRun(): Promise<DirectorPipelineState | undefined> {
  await projectReady();
  const state = await bridge()?.getPipelineState();
  if (state?.isRunning) {
    const { actionGeneration, startActionGeneration } = useDirectRunStore.getState();
    // The window only knows the scenes of the open film; a run of another one is shown without its scene.
    const sceneNumber = isOpenFilm(state) ? (state.sceneNumber ?? 0) : 0;
    if (!actionGeneration || actionGeneration.error) startActionGeneration(sceneNumber);
    useCurrentRun.setState({ otherFilm: isOpenFilm(state) ? null : filmName(state) });
    showProgress({ ...state, projectPath: state.projectPath ?? null, phase: state.phase || "preparing" });
  }
  if (state?.pendingResult) await takeIn(state.pendingResult);
  return state;
}

/** Nobody waits for the answer: the next event says more. */
function takeUpQuietly(): void {
  takeUpRun().catch((error) => console.warn("[director] The run could not be asked for:", error));
}

function showProgress(progress: DirectorProgressEvent): void {
  const run = useDirectRunStore.getState();
  if (progress.phase === "warning") run.setVoiceWarning(progress.message);
  else if (progress.phase === "done") {
    // A coverage goes on with its next take, and a run that began here ends with its result.
    if (!useCurrentRun.getState().coverageProgress && !runContext()) run.clearActionGeneration();
  }
  // What went wrong is said by the result that follows.
  else if (progress.phase !== "error") {
    const { phase, segment, totalSegments, sceneNumber } = progress;
    if (!run.actionGeneration && sceneNumber !== undefined && isOpenFilm(progress)) {
      run.startActionGeneration(sceneNumber);
    }
    run.updateActionProgress(phase, segment, totalSegments);
  }
}

/** A run, or one take of a coverage, has ended. */
async function takeIn(result: DirectorResult): Promise<void> {
  // What an earlier run had ordered is not about the present one.
  const context = result.isLateClip ? null : runContext();
  const goesOn = Boolean(result.isCoverageRun && !result.isLastCoverageTake);
  // The boxes of the room take words again as soon as the run ends.
  const mayOpen = context !== null && result.success && !goesOn && !isBusyElsewhere();
  if (!goesOn && context === runContext()) endRun(result);

  const film = context ? context.film : filmOf(result);
  const isHere = film === projectToken();
  await inItsFilm(film, () => {
    if (!result.success) useDirectRoom.setState({ localError: result.error || "Generation failed" });
    const takeId = recordTake(result, context);
    if (!takeId) return;
    if (context && result.success) leaveQueueAndReference(context);
    if (context?.pickupPrompt !== undefined)
      useDirectRoom.setState({ pickupSourceVideoPath: result.videoPath });
    showTake(takeId, { ...result, ...context }, isHere && mayOpen);
  });
  await bridge()?.clearPipelineResult();
}

function endRun({ success, videoPath, isPickupShot, ...result }: DirectorResult): void {
  const pickup = isPickupShot || runContext()?.pickupPrompt !== undefined;
  rememberRun(null);
  useDirectRunStore.getState().clearActionGeneration();
  useCurrentRun.setState({ coverageProgress: null, isPickup: false });

  endPipeline({ success, videoPath, error: "error" in result ? result.error : undefined });

  const { currentProject, animationStyleId } = useProjectStore.getState();
  const hasProductionStyle = Boolean(currentProject?.settings.directingStyle || animationStyleId);
  fireWindowEvent(pickup ? "pickup_render_complete" : "video_render_complete", {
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

/** The next take is no longer based on an earlier one, and what was queued is filmed. */
function leaveQueueAndReference({ sceneNumber, isChain }: RunContext): void {
  const { getSceneContinuity, setSceneContinuity } = useProjectStore.getState();
  const key = sceneKey(sceneNumber);
  // Not `null`, as when somebody drops it: Undo would bring it back.
  if (getSceneContinuity(key)?.referenceTake) setSceneContinuity(key, { referenceTake: undefined });
  if (isChain) useScreenplayStore.getState().clearChainedScenes();
}

/** The take waits on the monitor of its scene. Where that is in sight and nobody is disturbed by it, the review opens. */
function showTake(takeId: string, { sceneNumber = 0 }: { sceneNumber?: number }, mayOpen: boolean): void {
  // A pickup shot without a scene is listed with its like.
  const shownIn = sceneNumber || pickupsView;
  const isInSight = useProjectStore.getState().selectedSceneNumber === shownIn;
  // While another take of the scene is being reviewed, the new one doesn't take its place.
  if (isInSight && useDirectRoom.getState().isReviewOpen) return;
  useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber: shownIn, takeId });
  if (isInSight && mayOpen) useDirectRoom.setState({ isReviewOpen: true });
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
  return isOpenFilm({ projectPath }) ? projectToken() : null;
}

export function filmName({ projectPath }: { projectPath?: string | null }): string {
  return projectPath ? projectNameOf(projectPath) : "Another film";
}

export function isOpenFilm({ projectPath = null }: { projectPath?: string | null }): boolean {
  return projectPath === (useProjectStore.getState().currentProject?.path ?? null);
}
