import { isTextField } from "../kit/is-text-field.ts";
import { useExportStore } from "../stores/export.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** In the Edit tab Ctrl/Cmd+E exports the sequence that is shown, with Shift the master. */
export function hearExportKeys(): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const key = event.shiftKey ? "E" : "e";
    if (event.key !== key || !(event.ctrlKey || event.metaKey)) return;
    if (useProjectStore.getState().appMode !== "edit" || isTextField(document.activeElement)) return;
    event.preventDefault();
    const { sequences, getActiveSequence } = useTimelineStore.getState();
    const sequence = event.shiftKey ? sequences.find((each) => each.isMaster) : getActiveSequence();
    if (sequence) useExportStore.getState().openDialog(sequence.id);
  };
  window.addEventListener("keydown", onKeyDown);
  return () => window.removeEventListener("keydown", onKeyDown);
}
