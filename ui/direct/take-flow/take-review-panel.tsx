import { useLayoutEffect, useState } from "react";
import { createPortal } from "react-dom";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import { inLayer, quietenBelowTopModal } from "../../kit/layers.ts";
import { Rating, ratingWords } from "../../kit/rating.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useTakesStore } from "../../stores/takes.ts";
import {
  closeTakeFlow,
  generateTake,
  noteOnTake,
  rateTake,
  type TakeFlowContext,
  useTakeFlow,
} from "./flow.ts";
import styles from "./take-flow.module.css";

/** Stands along the foot of the window, so that the script can still be read and changed. */
export function TakeReviewPanel({ context }: { context: TakeFlowContext }) {
  const { previousNotes, takeId } = useTakeFlow();
  const rating = useTakesStore((state) => (takeId ? state.getTakeById(takeId)?.metadata.rating : undefined));
  const [notes, setNotes] = useState(previousNotes);
  useLayoutEffect(quietenBelowTopModal, []);

  /** What was added after the rating belongs to the take too. */
  const leave = (next: () => void) => () => {
    noteOnTake(notes);
    next();
  };
  return createPortal(
    <section {...inLayer("renders")} className={styles.review} aria-label="Take Review">
      <header>
        <div>
          <b>{shownHeading(context.sceneHeading)}</b>
          <TakeName context={context} />
        </div>
        <IconButton icon="close" label="Close" onClick={leave(closeTakeFlow)} />
      </header>
      <div className={styles.preview}>
        <span>Mock Video Preview</span>
        <small>{context.videoUrl}</small>
        <small>A rehearsal has no picture. “Render Scene” beside the heading films the scene.</small>
      </div>
      <div className={styles.rate}>
        {(["green", "yellow", "red"] as const).map((each) => (
          <Button key={each} aria-pressed={rating === each} onClick={() => rateTake(each, notes)}>
            <Rating rating={each} worded /> {ratingWords[each]}
          </Button>
        ))}
      </div>
      <div className={styles.notes}>
        {previousNotes && (
          <p>
            <b>Previous notes:</b> {previousNotes}
          </p>
        )}
        <TextArea
          label="Director's Notes"
          rows={8}
          mostRows={8}
          value={notes}
          onChange={setNotes}
          placeholder="Notes about this take, direction for next attempt..."
        />
        <div className={styles.buttons}>
          <Button icon="refresh" onClick={leave(() => void generateTake(context))}>
            Take Again
          </Button>
          <Button tone="gold" disabled={!rating} onClick={leave(closeTakeFlow)}>
            Done
          </Button>
        </div>
      </div>
    </section>,
    document.body,
  );
}

export function TakeName({ context }: { context: TakeFlowContext }) {
  const scenes = useProductionStore((state) => state.scenes);
  const { sceneNumber, segmentNumber, takeNumber } = context;
  return (
    <small>
      {sceneName(scenes, sceneNumber)} • Segment {segmentNumber} • Take {takeNumber}
    </small>
  );
}
