import { useTimelineKeys } from "./keys.ts";
import { SequenceTabs } from "./sequence-tabs.tsx";
import styles from "./timeline.module.css";
import { BottomBar, ToolRow } from "./tools.tsx";
import { Tracks } from "./tracks.tsx";

/** Where the film is cut. EDIT and COMPOSE show it at their foot. */
export function Timeline() {
  useTimelineKeys();
  return (
    <section aria-label="Timeline" className={styles.timeline}>
      <SequenceTabs />
      <ToolRow />
      <Tracks />
      <BottomBar />
    </section>
  );
}
