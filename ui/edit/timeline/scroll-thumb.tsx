import type { PointerEvent } from "react";
import { followPointer } from "../../kit/follow-pointer.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { extentOf } from "./measures.ts";
import styles from "./timeline.module.css";
import { scrollTo, useTimelineView } from "./view.ts";

/** Shows which part of the film is in sight. It lies over the lanes, for they have no height to spare. */
export function ScrollThumb() {
  const whole = useTimelineStore(
    (state) => extentOf(state.getActiveSequence(), state.playheadPosition) * state.zoom,
  );
  const left = useTimelineView((view) => view.left);
  const width = useTimelineView((view) => view.width);
  if (whole <= width) return null;
  // A feature's would be too thin to take hold of.
  const share = Math.max(0.04, width / whole);
  const way = (1 - share) / (whole - width);

  function pull(press: PointerEvent): void {
    if (press.button === 0) followPointer(press, (_, x) => scrollTo(left + x / (way * width)));
  }
  return (
    <div className={styles.scrollBar}>
      <i
        className={styles.scrollThumb}
        style={{ width: `${100 * share}%`, left: `${100 * way * left}%` }}
        onPointerDown={pull}
      />
    </div>
  );
}
