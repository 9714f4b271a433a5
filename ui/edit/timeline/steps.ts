import { useTimelineStore } from "../../stores/timeline.ts";

const timeline = useTimelineStore.getState;

/** Makes a step of undo out of any change. The store records few by itself, and undo brings back all sequences as they
 *  were: whatever isn't a step would be lost with the one before it. */
export function recorded(change: () => void): void {
  // A drag is one step from its beginning to its end, whatever is changed meanwhile.
  const isOwnStep = !timeline().gestureStart;
  if (isOwnStep) timeline().beginGesture();
  change();
  if (isOwnStep) timeline().endGesture();
}

let isNewStep = true;

/** For a slider: all that one press changes is one step, and heard at once. */
export function oneStepEach(change: (value: number) => void) {
  const begin = () => {
    isNewStep = true;
  };
  return {
    onPointerDown: begin,
    onKeyDown: begin,
    onChange(value: number) {
      if (isNewStep) timeline().saveToHistory();
      isNewStep = false;
      change(value);
    },
  };
}
