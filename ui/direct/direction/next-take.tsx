import { PanelHeading } from "../../kit/panel.tsx";
import { useIsFilmed } from "../run-progress.ts";
import { DirectionNotes } from "./direction-notes.tsx";
import styles from "./next-take.module.css";

interface NextTakeProps {
  view: number;
  isScene: boolean;
  previous?: string;
}

/** What the next take is to be like, below what was asked of an earlier one. */
export function NextTake({ view, isScene, previous }: NextTakeProps) {
  const isFilmed = useIsFilmed(view);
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
        view={view}
        examples="'Push in tighter' · 'More tension' · 'Handheld energy'"
        disabled={isFilmed || !isScene}
      />
    </section>
  );
}
