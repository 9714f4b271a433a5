import { useLayoutEffect } from "react";
import { Modal } from "../../kit/modal.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { startTakeFlow, useTakeFlow } from "./flow.ts";
import { SceneSegmentationModal } from "./scene-segmentation-modal.tsx";
import styles from "./take-flow.module.css";
import { TakeName, TakeReviewPanel } from "./take-review-panel.tsx";

/** Takes that are rehearsed from the script. It stands before the rooms: the script page looks for `startTakeFlow` when it
 *  is drawn. */
export function TakeFlow() {
  const { step, context } = useTakeFlow();
  useLayoutEffect(() => {
    window.startTakeFlow = startTakeFlow;
    return () => {
      window.startTakeFlow = undefined;
    };
  }, []);

  if (!context) return null;
  if (step === "segmentation") return <SceneSegmentationModal context={context} />;
  if (step === "review") return <TakeReviewPanel key={context.videoUrl} context={context} />;
  return (
    <Modal label="Generating Take" width={320} backdrop="stays" escapeKey="stays" onClose={() => {}}>
      <div className={styles.generating} role="status">
        <Spinner size={32} />
        <b>Generating Take...</b>
        <TakeName context={context} />
      </div>
    </Modal>
  );
}
