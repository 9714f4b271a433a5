import { Button } from "../../kit/button.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { runAction } from "../action.ts";
import { useWaitingWords } from "../awaited-pictures.ts";
import { departmentNotes, forgetFailure, useCurrentRun } from "../room-state.ts";
import { useIsFilming } from "../run-progress.ts";
import { useCoverage } from "./coverage-mode.tsx";
import styles from "./run.module.css";
import { wordsFor } from "./run-panel.tsx";

export function ActionButton({ view, isScene }: { view: number; isScene: boolean }) {
  const phase = useDirectRunStore((state) => state.actionGeneration?.phase);
  const isFilming = useIsFilming();
  const isStarting = useCurrentRun((state) => state.isStarting);
  const waiting = useWaitingWords();
  const { isOn: isCoverage } = useCoverage(view);

  if (isFilming) {
    return (
      <button type="button" className={styles.filming} aria-busy aria-disabled>
        <span>
          <Signs>🎬</Signs>
        </span>{" "}
        {wordsFor(phase ?? "")}
      </button>
    );
  }
  return (
    <div className={styles.press}>
      <Button
        tone="gold"
        size="large"
        className={styles.action}
        disabled={!isScene}
        waiting={isStarting || waiting !== undefined}
        onClick={() => void runAction({ sceneNumber: view, notes: departmentNotes() })}
      >
        {waiting ?? (isCoverage ? "🎬 Film Coverage" : "ACTION")}
      </Button>
      {waiting && (
        <Button size="large" onClick={forgetFailure}>
          Cancel
        </Button>
      )}
    </div>
  );
}
