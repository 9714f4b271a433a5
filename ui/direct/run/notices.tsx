import { IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { tooLongForSeedance, useIsTooLong } from "../engine/engine-block.tsx";
import { useDirectRoom } from "../room-state.ts";
import { useTakeTrouble } from "../run-progress.ts";
import { DialogueNotice } from "./dialogue-notice.tsx";
import styles from "./run.module.css";

/** What keeps a scene from being filmed, or went wrong with the last take. */
export function Notices({ view }: { view: number }) {
  const isTooLong = useIsTooLong(view);
  const voiceWarning = useDirectRunStore((state) => state.voiceWarning);
  const trouble = useTakeTrouble(view);
  const error = useDirectRoom((state) => state.localError) ?? trouble;
  return (
    <div className={styles.notices}>
      {voiceWarning && (
        <p className={styles.warning}>
          <Icon name="warning" />
          <span>{voiceWarning}</span>
          <IconButton
            icon="close"
            size="small"
            label="Dismiss"
            onClick={() => useDirectRunStore.getState().setVoiceWarning(null)}
          />
        </p>
      )}
      {isTooLong && (
        <p className={styles.warning}>
          <Icon name="warning" />
          <span>{tooLongForSeedance}</span>
        </p>
      )}
      {error && <ErrorBox message={error} />}
      <DialogueNotice />
    </div>
  );
}
