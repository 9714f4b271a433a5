import { Button } from "../../kit/button.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { usePageStatus } from "./page-status.ts";
import { finishAndSave } from "./type-out.ts";
import styles from "./write-for-me.module.css";
import { useIsWriting } from "./write-for-me.ts";

/** Says that the studio is writing, where no dialog does. */
export function WritingPill() {
  const isTypingOut = usePageStatus((state) => state.isTypingOut);
  const isInDialog = usePageStatus((state) => state.dialog === "write it for me");
  const isWriting = useIsWriting();
  if (!isTypingOut && (!isWriting || isInDialog)) return null;
  return (
    <div className={styles.pill} role="status">
      <Spinner size={14} />
      {isTypingOut ? "Writing it out…" : "Writing the next scene…"}
      {isTypingOut && (
        <Button tone="quiet" size="small" onClick={finishAndSave}>
          Skip
        </Button>
      )}
    </div>
  );
}
