/*
 * Shows the opening frame with a spinner and the words for the present phase of the run, or the
 * empty monitor with the same words while there is no picture. Picture and words are read from
 * stores, so they change as the run goes on.
 */
import { sceneKey } from "../../../common/continuity.ts";
import { firstPicture } from "../../../common/direct/first-picture.ts";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { EmptyMonitor } from "../../look/empty-monitor.tsx";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useCurrentRun } from "../room-state.ts";
import { wordsFor } from "../run/run-panel.tsx";
import styles from "./monitor.module.css";

/** A scene that has no takes yet is being filmed: its opening frame is there long before the take. */
export function FirstTake({ sceneNumber, heading }: { sceneNumber: number; heading?: string }) {
  const chosen = useProjectStore(
    (state) => firstPicture(state.sceneContinuity[sceneKey(sceneNumber)])?.imagePath,
  );
  const composed = useCurrentRun((state) => state.openingFrame);
  const run = useDirectRunStore((state) => state.actionGeneration);
  const { phase = "", segment, totalSegments } = run ?? {};
  // Segment 2 of 3 reads "Shooting 2 of 3". If either number is missing or 0, the general words
  // for the phase stand in.
  const words =
    phase === "shooting" && segment && totalSegments
      ? `Shooting ${segment} of ${totalSegments}`
      : wordsFor(phase);
  // The picture from the scene's continuity goes before the frame that the run composed.
  const picture = chosen ?? composed;
  if (!picture) return <EmptyMonitor title={heading}>{words}</EmptyMonitor>;
  return (
    <div className={styles.firstTake} data-neutral>
      <Picture path={picture} alt="The opening frame" />
      <p>
        <Spinner size={14} /> {words}
      </p>
    </div>
  );
}
