import type { ResolvedPos } from "prosemirror-model";
import { type Selection, TextSelection } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";

/** Whoever selects whole lines by key ends where the next one begins. That one isn't meant: no letter of it is selected. */
export function endOfSelection({ $from, $to }: Selection): ResolvedPos {
  const isBelow = !$from.sameParent($to) && $to.parentOffset === 0 && $to.parent.content.size > 0;
  return isBelow ? $to.doc.resolve($to.before() - 1) : $to;
}

/** Words are about to take the place of what is selected. In that of whole lines they would else begin the next one, and a
 *  heading there would be none any more. */
export function spareNextLine({ state, dispatch }: EditorView): void {
  const { $from, $to } = state.selection;
  const $end = endOfSelection(state.selection);
  if ($end !== $to && $from.parentOffset === 0) {
    dispatch(state.tr.setSelection(TextSelection.between($from, $end)));
  }
}
