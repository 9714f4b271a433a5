import type { DirectorProgressEvent } from "../../common/director.ts";
import { onStudioEvent } from "../bridge.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";

/** Keeps the state of the running render in step with what the main process tells of it. */
export function followRenders(): () => void {
  const stops = [
    onStudioEvent("director:progress", showProgress),
    onStudioEvent("system:will-sleep", () => {
      if (!appBridge.isLoadingProject) {
        endRun("Render paused — machine went to sleep. Click Generate to retry.");
      }
    }),
    onStudioEvent("system:did-wake", () =>
      endRun("Render interrupted — machine woke from sleep. Click Generate to retry."),
    ),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function showProgress({ error, phase, message, segment, totalSegments }: DirectorProgressEvent): void {
  const run = useDirectRunStore.getState();
  if (error) run.setActionError(error);
  else if (phase === "done") run.clearActionGeneration();
  else if (phase === "warning" && message) run.setVoiceWarning(message);
  else run.updateActionProgress(phase, segment, totalSegments);
}

function endRun(reason: string): void {
  const { actionGeneration, setActionError } = useDirectRunStore.getState();
  if (actionGeneration && actionGeneration.phase !== "done") setActionError(reason);
}
