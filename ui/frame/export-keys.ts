import { useKeys } from "../kit/keys.ts";
import { useExportStore } from "../stores/export.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** In the Edit tab Ctrl/Cmd+E exports the sequence that is shown, with Shift the master. */
export function useExportKeys(): void {
  const isCutting = useProjectStore((state) => state.appMode === "edit");
  useKeys({
    "mod+e": isCutting && (() => openExport("on show")),
    "mod+shift+e": isCutting && (() => openExport("master")),
  });
}

function openExport(which: "on show" | "master"): void {
  const { sequences, getActiveSequence } = useTimelineStore.getState();
  const sequence = which === "master" ? sequences.find((each) => each.isMaster) : getActiveSequence();
  if (sequence) useExportStore.getState().openDialog(sequence.id);
}
