import "./drag-below.css";
import { startDrag } from "./drag.ts";
import { quietenBelowTopModal } from "./layers.ts";

/** Drags a picture that is shown large over the places it is meant for. Until it is let go, everything with
 *  `data-steps-aside` lets the drag through to what lies below. */
export function dragBelow(event: React.DragEvent<HTMLElement>, picture: string): void {
  startDrag(event, { picture }, { shown: event.currentTarget.querySelector("img") });

  const { dataset } = document.documentElement;
  const isOver = new AbortController();
  // The browser gives up a drag whose source changes as it starts.
  const start = setTimeout(() => {
    dataset.dragBelow = "";
    quietenBelowTopModal();
  });
  function end(): void {
    isOver.abort();
    clearTimeout(start);
    delete dataset.dragBelow;
    quietenBelowTopModal();
  }
  // Where the source has left the page nobody hears of the end, but the pointer moves by itself again only then.
  for (const sign of ["dragend", "pointermove", "pointerdown"]) {
    window.addEventListener(sign, end, { capture: true, signal: isOver.signal });
  }
}
