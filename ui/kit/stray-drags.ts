import { isTextField } from "./is-text-field.ts";

/** Refuses what hangs or falls beside every drop zone: the browser would open a file or a link in the place of the
 *  studio. Words may fall into a text. */
export function refuseStrayDrags(event: DragEvent): void {
  const { dataTransfer } = event;
  if (event.defaultPrevented || !dataTransfer) return;
  if (isTextField(event.target) && !dataTransfer.types.includes("Files")) return;
  event.preventDefault();
  dataTransfer.dropEffect = "none";
}
