import { useState } from "react";
import { messageOf } from "../../../common/result.ts";
import { Button } from "../../kit/button.tsx";
import styles from "./next-take.module.css";
import { redoStoryboard, useIsPlannedAnew } from "./redo-storyboard.ts";
import { useSceneDirection } from "./scene-direction.ts";

/** There as soon as there is a direction to plan the scene by. */
export function RedoStoryboard({ sceneNumber }: { sceneNumber: number }) {
  const direction = useSceneDirection(sceneNumber);
  const isWaiting = useIsPlannedAnew(sceneNumber);
  const [error, setError] = useState<string>();
  if (!direction.trim() && !isWaiting) return null;

  async function redo(): Promise<void> {
    setError(undefined);
    try {
      await redoStoryboard(sceneNumber, direction);
    } catch (failure) {
      console.error("[director] Redo storyboard failed:", messageOf(failure));
      setError(messageOf(failure));
    }
  }
  return (
    <>
      {error && (
        <small className={styles.failed} role="alert">
          {error}
        </small>
      )}
      <Button tone="quiet" size="small" icon="refresh" waiting={isWaiting} onClick={() => void redo()}>
        {isWaiting ? "Rebuilding storyboard…" : "Redo storyboard with new direction"}
      </Button>
    </>
  );
}
