import type { WorldBuilderRecord } from "../../../common/project.ts";
import { Button } from "../../kit/button.tsx";
import { ModalBody } from "../../kit/modal.tsx";
import styles from "./worlds.module.css";

export function TrainingSubmittedView({
  world,
  onClose,
}: {
  world: WorldBuilderRecord;
  onClose: () => void;
}) {
  return (
    <ModalBody>
      <div className={styles.submitted}>
        <span className={styles.star}>✦</span>
        <h3>Your world is training!</h3>
        <p>
          Trigger word: <code>{world.triggerWord}</code>
        </p>
        <dl className={styles.facts}>
          <dt>Estimated time: </dt>
          <dd>60–90 minutes</dd>
          <dt>Estimated cost: </dt>
          <dd>${world.estimatedCost?.toFixed(2)}</dd>
          <dt>Training images: </dt>
          <dd>{world.trainingImageCount}</dd>
        </dl>
        <p>
          You can close this and keep working. We'll notify you when your world is ready. You don't need to
          keep the app open — training happens on our servers.
        </p>
        <Button onClick={onClose}>Close</Button>
      </div>
    </ModalBody>
  );
}
