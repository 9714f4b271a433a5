import { useState } from "react";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { counted } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { Tile } from "../../kit/tile.tsx";
import { closeTakeFlow, generateTake, type TakeFlowContext, useTakeFlow } from "./flow.ts";
import styles from "./take-flow.module.css";

/** Offers a long scene in parts. */
export function SceneSegmentationModal({ context }: { context: TakeFlowContext }) {
  const segments = useTakeFlow((state) => state.segments);
  const [selected, setSelected] = useState(segments.map(({ segmentNumber }) => segmentNumber));
  const seconds = segments.reduce((total, { estimatedDuration }) => total + estimatedDuration, 0);
  const generate = (segmentNumber = 1) => void generateTake({ ...context, segmentNumber });

  function toggle(segment: number): void {
    const others = selected.filter((number) => number !== segment);
    setSelected(others.length < selected.length ? others : [...others, segment]);
  }
  return (
    <Modal label="Scene Segmentation" width={560} backdrop="stays" onClose={closeTakeFlow}>
      <ModalHeader
        title="Scene Segmentation"
        subtitle={shownHeading(context.sceneHeading)}
        onClose={closeTakeFlow}
      />
      <ModalBody>
        <p className={styles.estimate}>
          This scene is estimated at {Math.ceil(seconds)} seconds. We've suggested breaking it into{" "}
          {counted(segments.length, "segment")}.
        </p>
        <div className={styles.segments}>
          {segments.map(({ segmentNumber, description, estimatedDuration }) => (
            <Tile
              key={segmentNumber}
              selected={selected.includes(segmentNumber)}
              onClick={() => toggle(segmentNumber)}
              title={
                <>
                  Segment {segmentNumber} <Icon name="clock" size={12} /> ~{estimatedDuration}s
                </>
              }
              text={description}
            />
          ))}
        </div>
      </ModalBody>
      <ModalFooter>
        <Button disabled={selected.length === 0} onClick={() => generate(selected[0])}>
          Generate Selected ({selected.length})
        </Button>
        <Button tone="gold" onClick={() => generate()}>
          Generate All Segments
        </Button>
      </ModalFooter>
    </Modal>
  );
}
