import type { MouseEvent } from "react";

/** Acts as soon as the mouse button goes down, and leaves the focus where it is. A box that is being typed into folds
 *  only then, so that nothing moves away under the pointer between press and release. */
export function onPress(act: () => void) {
  return {
    onMouseDown(event: MouseEvent) {
      if (event.button !== 0) return;
      event.preventDefault();
      act();
    },
    onClick(event: MouseEvent) {
      // Pressed by key.
      if (event.detail === 0) act();
    },
  };
}
