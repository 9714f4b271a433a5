import { sceneKey } from "../../../common/continuity.ts";
import { useFailureUntilLeft, useOrder } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import styles from "./next-take.module.css";
import { redoStoryboard } from "./redo-storyboard.ts";
import { useSceneDirection } from "./scene-direction.ts";

/** There as soon as there is a direction to plan the scene by. */
export function RedoStoryboard({ sceneNumber }: { sceneNumber: number }) {
  const direction = useSceneDirection(sceneNumber);
  const place = sceneKey(sceneNumber);
  const { inWork, failed } = useOrder("storyboard", place);
  useFailureUntilLeft("storyboard", place);
  const isWaiting = inWork !== undefined;
  if (!direction.trim() && !isWaiting && !failed) return null;
  return (
    <>
      {failed && (
        <small className={styles.failed} role="alert">
          {failed.answer.error || "The storyboard could not be made."}
        </small>
      )}
      <Button
        tone="quiet"
        size="small"
        icon="refresh"
        waiting={isWaiting}
        disabled={!direction.trim()}
        onClick={() => void redoStoryboard(sceneNumber, direction)}
      >
        {isWaiting ? "Rebuilding storyboard…" : "Redo storyboard with new direction"}
      </Button>
    </>
  );
}
