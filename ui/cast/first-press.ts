import type { MouseEvent } from "react";

/** For a button that ends a step or costs money. The second press of a double-click was meant for what stood in its place before. */
export function onFirstPress(press: () => void) {
  return ({ detail }: MouseEvent) => {
    if (detail < 2) press();
  };
}
