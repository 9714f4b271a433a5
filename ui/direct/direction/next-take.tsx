import { PanelHeading } from "../../kit/panel.tsx";
import { useDirectRoom } from "../room-state.ts";
import { useIsFilming } from "../run-progress.ts";
import { DirectionNotes } from "./direction-notes.tsx";
import styles from "./next-take.module.css";

/** What the next take is to be like, below what was asked of an earlier one. */
export function NextTake({ previous }: { previous?: string }) {
  const isFilming = useIsFilming();
  const direction = useDirectRoom();
  return (
    <section className={styles.words} aria-label="Direction for next take">
      <PanelHeading title="Direction for next take">
        {previous && (
          <span className={styles.previous}>
            Previous: <span>{previous}</span>
          </span>
        )}
      </PanelHeading>
      <DirectionNotes
        look="wide"
        examples="'Push in tighter' · 'More tension' · 'Handheld energy'"
        direction={direction}
        disabled={isFilming}
        onChange={(changes) => useDirectRoom.setState(changes)}
      />
    </section>
  );
}
