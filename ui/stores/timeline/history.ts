import type { Sequence } from "../../../common/edit/timeline.ts";

/** What undo and redo go back to. Sequences are never changed in place, so a state is the list itself and
 *  unchanged clips keep their identity through undo. */
export interface History {
  sequences: readonly Sequence[];
  /** Up to `historyIndex` the states before each action that undo can take back, after it the states that
   *  redo can return to. */
  history: readonly (readonly Sequence[])[];
  historyIndex: number;
  /** The sequences as they were when the drag under way began. */
  gestureStart: readonly Sequence[] | null;
}

const longestHistory = 50;

/** Makes a state one that undo returns to. */
export function recordStep(
  { history, historyIndex }: History,
  before: readonly Sequence[],
): Pick<History, "history" | "historyIndex"> {
  const steps = history.slice(0, historyIndex + 1);
  if (steps.at(-1) !== before) steps.push(before);
  const kept = steps.slice(-longestHistory);
  return { history: kept, historyIndex: kept.length - 1 };
}

/** Undo and redo each trade the present sequences for those of their step, so either can go back again. */
export function stepBack(state: History): Omit<History, "gestureStart"> | null {
  return trade(state, state.historyIndex, state.historyIndex - 1);
}

export function stepForward(state: History): Omit<History, "gestureStart"> | null {
  return trade(state, state.historyIndex + 1, state.historyIndex + 1);
}

function trade(state: History, step: number, historyIndex: number): Omit<History, "gestureStart"> | null {
  const sequences = state.history[step];
  if (!sequences) return null;
  return { sequences, history: state.history.with(step, state.sequences), historyIndex };
}
