/*
 * Shows one backup from its stored summary alone: when it was made, what it holds, and its scene
 * headings as a numbered list. Nothing is loaded here, so a change of selection is drawn at once.
 */
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { shownHeading } from "../../common/screenplay/headings.ts";
import { counted } from "../../common/words.ts";
import { PanelHeading } from "../kit/panel.tsx";
import styles from "./restore.module.css";
import { contentsOf, dateOf, timeOf } from "./words.ts";

/** What a film-maker recognises an earlier state of the film by. */
export function BackupPreview({ backup }: { backup: BackupInfo }) {
  // The headings may be fewer than the scenes, and the rest is given as a number: 12 scenes with
  // 10 headings end in "…and 2 more". Without headings the script counts as missing, whatever the
  // number of scenes.
  const { headings, scenes, takes } = backup;
  return (
    <>
      <h3>{`${dateOf(backup)} · ${timeOf(backup)}`}</h3>
      <p>{contentsOf(backup)}</p>
      {headings.length > 0 ? (
        <>
          <PanelHeading title="Scenes in this snapshot" />
          <ol className={styles.scenes}>
            {headings.map((heading, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two scenes may have the same heading.
              <li key={index}>{`${index + 1}. ${shownHeading(heading) || "(untitled scene)"}`}</li>
            ))}
          </ol>
          {scenes > headings.length && <p>{`…and ${scenes - headings.length} more`}</p>}
        </>
      ) : (
        <p>No script in this snapshot.</p>
      )}
      {takes > 0 && (
        <p className={styles.takes}>
          {`${counted(takes, "registered take")} (render videos are never deleted by restore)`}
        </p>
      )}
    </>
  );
}
