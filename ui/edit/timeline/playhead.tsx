import { formatTimecode } from "../../media/timecode.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import styles from "./timeline.module.css";

/** Writes the playhead straight to an element, with every frame and past React. Use it as a `ref`. */
function followPlayhead<Shown extends HTMLElement>(write: (element: Shown, seconds: number) => void) {
  return (element: Shown | null) => {
    if (!element) return;
    write(element, useTimelineStore.getState().playheadPosition);
    return useTimelineStore.subscribe((now, before) => {
      if (now.playheadPosition !== before.playheadPosition) write(element, now.playheadPosition);
    });
  };
}

const stands = followPlayhead((element, seconds) => element.style.setProperty("--at", String(seconds)));
const tells = followPlayhead((element, seconds) => {
  element.textContent = formatTimecode(seconds);
});

export const PlayheadGrip = () => <i ref={stands} className={styles.playheadGrip} data-zone="playhead" />;
/** Presses and drops go through it to what lies below: it stands just where one aims. */
export const PlayheadLine = () => <i ref={stands} className={styles.playhead} />;
export const PlayheadTime = () => <span ref={tells} className={styles.now} />;
