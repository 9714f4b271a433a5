import { sceneKey } from "../../../common/continuity.ts";
import { mostFrames } from "../../../common/direct/painted-storyboard.ts";
import { dollars, picturesCost } from "../../../common/prices.ts";
import { useFailureUntilLeft, useOrder } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import { useMarkup } from "../../stores/markup.ts";
import { useSceneElements } from "../engine/scene-facts.ts";
import styles from "./next-take.module.css";
import { redoStoryboard } from "./redo-storyboard.ts";
import { useSceneDirection } from "./scene-direction.ts";

/** There as soon as there is a direction to plan the scene by. */
export function RedoStoryboard({ sceneNumber }: { sceneNumber: number }) {
  const direction = useSceneDirection(sceneNumber);
  const script = useSceneElements(sceneNumber).map(({ text }) => text);
  const pictures = mostFrames(script.join("\n"));
  const price = dollars(picturesCost(pictures, useMarkup()));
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
      {!isWaiting && !failed && (
        <small className={styles.price} data-tip={`Paints up to ${pictures} pictures`}>
          up to {price}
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
