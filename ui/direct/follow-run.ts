import type { DirectorProgressEvent, DirectorResult } from "../../common/direct/run.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { filmSettled } from "../film/film-commands.ts";
import { projectReady } from "../film/loading.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";
import { saveTakesNow, useTakesStore } from "../stores/takes.ts";

/** Keeps the window in step with what is filmed: shows the running render, and records every take that arrives. */
export function followRenders(): () => void {
  void takeUpRun();
  const stops = [
    onStudioEvent("director:progress", showProgress),
    onStudioEvent("director:pipeline-complete", (result) => void recordResult(result)),
    // The model host films on while the machine sleeps. Whoever orders again pays twice.
    onStudioEvent("system:did-wake", async () => {
      if (await takeUpRun()) return;
      const { actionGeneration, setActionError } = useDirectRunStore.getState();
      if (!actionGeneration || actionGeneration.phase === "done") return;
      setActionError("Render interrupted — machine woke from sleep. Click Generate to retry.");
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Asks what the window has missed, because it was reloaded or slept. Tells whether there was anything. */
async function takeUpRun(): Promise<boolean> {
  await projectReady();
  const state = await bridge()
    ?.getPipelineState()
    .catch(() => null);
  if (state?.isRunning) {
    showProgress({ ...state, projectPath: state.projectPath ?? null, phase: state.phase || "preparing" });
  } else if (state?.pendingResult) await recordResult(state.pendingResult);
  return Boolean(state?.isRunning || state?.pendingResult);
}

function showProgress(progress: DirectorProgressEvent): void {
  const run = useDirectRunStore.getState();
  if (progress.phase === "warning") run.setVoiceWarning(progress.message);
  else if (progress.phase === "done") run.clearActionGeneration();
  // What went wrong is said by the result that follows.
  else if (progress.phase !== "error") {
    const { phase, segment, totalSegments, sceneNumber } = progress;
    if (!run.actionGeneration && sceneNumber !== undefined && isOpen(progress)) {
      run.startActionGeneration(sceneNumber);
    }
    run.updateActionProgress(phase, segment, totalSegments);
  }
}

async function recordResult(result: DirectorResult): Promise<void> {
  await projectReady();
  await filmSettled();
  // In another film the take is found on the disk when that is opened.
  if (isOpen(result)) {
    if (!result.success) useDirectRunStore.getState().setActionError(result.error);
    recordWithoutContext(result);
  } else console.log("[director] A take of another film has arrived:", result.videoPath);
  await bridge()?.clearPipelineResult();
}

/** Nobody here knows any more with which words and settings the take was ordered. */
function recordWithoutContext(result: DirectorResult): void {
  const { videoPath, sceneNumber, takeLabel, videoModel, cost, warnings, isPickupShot } = result;
  if (!videoPath) return;
  if (sceneNumber === undefined) {
    console.log(
      "[director] ctx-less success with no sceneNumber on result — relying on disk-scan backstop to recover:",
      videoPath,
    );
    return;
  }
  const { takes, addTake, getNextTakeNumber } = useTakesStore.getState();
  if (takes.some(({ metadata }) => metadata.filePath === videoPath)) {
    console.log(
      "[director] ctx-less completion for an already-recorded take — skipping duplicate:",
      videoPath,
    );
    return;
  }
  console.log(
    "[director] Recording take WITHOUT ctx (context lost — sleep/dropped-broadcast/recovery). scene",
    sceneNumber,
    videoPath,
  );
  const about = {
    sceneNumber,
    segmentNumber: result.segmentCount || 1,
    takeNumber: getNextTakeNumber(sceneNumber),
  };
  const takeId = addTake({
    ...about,
    metadata: {
      ...about,
      sceneHeading: `Scene ${sceneNumber}`,
      createdAt: new Date().toISOString(),
      duration: result.durationSeconds || 8,
      rating: "unrated",
      filePath: videoPath,
      ...(videoModel && { videoModel }),
      ...(typeof cost === "number" && { cost }),
      ...(warnings?.length && { renderWarnings: warnings }),
      ...(takeLabel && { coverageLabel: takeLabel }),
      ...(isPickupShot && { isPickupShot }),
    },
  });
  saveTakesNow();
  useDirectRunStore.getState().setPendingTakeSelection({ sceneNumber, takeId });
}

/** A film that was never saved has no path, neither here nor in the main process. */
function isOpen({ projectPath = null }: { projectPath?: string | null }): boolean {
  return projectPath === (useProjectStore.getState().currentProject?.path ?? null);
}
