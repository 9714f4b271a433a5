import type { EditorView } from "prosemirror-view";
import { isTextField } from "../../kit/is-text-field.ts";
import { isModalOpen } from "../../kit/layers.ts";

/** The page has the keys whenever nobody else needs them: writers reach for the mouse, and then type on. */

/** When the page or another script appears. Whoever moves through the studio by key is left where they are. */
export function takeFreeKeys(view: EditorView): void {
  if (!document.activeElement?.matches(":focus-visible") && !isBusyElsewhere()) view.focus();
}

/** A letter that means nothing where it is typed, as on a button, is the script's. Ends when the answer is called. */
export function followFreeLetters(view: EditorView): () => void {
  const hear = (press: KeyboardEvent) => {
    if (isFreeLetter(press)) view.focus();
  };
  window.addEventListener("keydown", hear);
  return () => window.removeEventListener("keydown", hear);
}

export function isFreeLetter(event: Event): boolean {
  if (!(event instanceof KeyboardEvent) || event.defaultPrevented || isTextField(event.target)) return false;
  const { key, ctrlKey, metaKey, altKey } = event;
  return key.length === 1 && key !== " " && !ctrlKey && !metaKey && !altKey && !isBusyElsewhere();
}

function isBusyElsewhere(): boolean {
  return isModalOpen() || document.activeElement?.closest("[popover]") !== null;
}
