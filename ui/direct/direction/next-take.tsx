import { PanelHeading } from "../../kit/panel.tsx";
import { useDirectRoom } from "../room-state.ts";
import { useIsFilmed } from "../run-progress.ts";
import { DirectionNotes } from "./direction-notes.tsx";
import styles from "./next-take.module.css";
import { directScene, useSceneDirection } from "./scene-direction.ts";

interface NextTakeProps {
  view: number;
  isScene: boolean;
  previous?: string;
}

/** What the next take is to be like, below what was asked of an earlier one. */
export function NextTake({ view, isScene, previous }: NextTakeProps) {
  const isFilmed = useIsFilmed(view);
  const { castNotes, dpNotes, setNotes } = useDirectRoom();
  const directorNotes = useSceneDirection(view);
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
        direction={{ directorNotes, castNotes, dpNotes, setNotes }}
        disabled={isFilmed || !isScene}
        onChange={({ directorNotes: text, ...departments }) => {
          if (text !== undefined) directScene(view, text);
          useDirectRoom.setState(departments);
        }}
      />
    </section>
  );
}
