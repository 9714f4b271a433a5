import { type MouseEvent, useRef } from "react";

/** Calls `onPress` for a click that both began and ended on the element itself, not on what lies in it: a drag that
 *  only ends beside a dialog must not close it. Spread the answer on the element. */
export function useOwnPress(onPress: ((press: MouseEvent) => void) | undefined) {
  const own = useRef({ began: false, ended: false });
  return {
    onMouseDown(event: MouseEvent) {
      own.current.began = event.target === event.currentTarget;
    },
    onMouseUp(event: MouseEvent) {
      own.current.ended = event.target === event.currentTarget;
    },
    onClick(press: MouseEvent) {
      const { began, ended } = own.current;
      own.current = { began: false, ended: false };
      // The second press of a double-click may land on what the first has opened.
      if (began && ended && press.detail < 2) onPress?.(press);
    },
  };
}
