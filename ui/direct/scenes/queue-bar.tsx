import { pressAction } from "../../film/press-action.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { useIsFilming } from "../run-progress.ts";
import { queuedBehind } from "../scene-request.ts";
import styles from "./scene-strips.module.css";

/** The scenes that follow the selected one in its next take. They stay queued whatever is selected. */
export function QueueBar() {
  const queue = useScreenplayStore((state) => state.chainedSceneNumbers);
  const selected = useProjectStore((state) => state.selectedSceneNumber);
  const scenes = useProductionStore((state) => state.scenes);
  const active = scenes.find(({ number }) => number === selected)?.number;
  const queued = queuedBehind(active, queue, scenes).length;
  const isFilming = useIsFilming();
  if (queued === 0) return null;
  return (
    <div className={styles.queueBar}>
      <span>{queued} queued + active scene</span>
      {!isFilming && (
        <IconButton
          icon="close"
          size="small"
          label="Clear queue"
          onClick={() => useScreenplayStore.getState().clearChainedScenes()}
        />
      )}
      <Button
        size="small"
        disabled={active === undefined || isFilming}
        waiting={isFilming}
        onClick={() => active !== undefined && pressAction(active)}
      >
        {isFilming ? "Generating…" : "Generate"}
      </Button>
    </div>
  );
}
