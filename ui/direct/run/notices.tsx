import { IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { runAction } from "../action.ts";
import { tooLongForSeedance, useIsTooLong } from "../engine/engine-block.tsx";
import { missingTake } from "../film-again.ts";
import { useDirectRoom } from "../room-state.ts";
import { useIsFilming, useTakeTrouble, voiceWarningIn } from "../run-progress.ts";
import { DialogueNotice } from "./dialogue-notice.tsx";
import styles from "./run.module.css";

/** What keeps a scene from being filmed, or went wrong with the last take. */
export function Notices({ view }: { view: number }) {
  const isTooLong = useIsTooLong(view);
  const voiceWarning = useDirectRunStore(voiceWarningIn(view));
  const { error: trouble, failed } = useTakeTrouble(view);
  const localError = useDirectRoom((state) => state.localError);
  const isFilming = useIsFilming();
  // Of a coverage only that one has to be filmed again.
  const missing = () => failed && missingTake(view, failed.about.ordered);
  const filmIt = () => {
    const action = missing();
    if (action) void runAction(action);
  };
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
      {localError && <ErrorBox message={localError} />}
      {!localError && trouble && (
        <ErrorBox
          message={trouble}
          retry="Film It Again"
          onRetry={!isFilming && missing() ? filmIt : undefined}
        />
      )}
      <DialogueNotice />
    </div>
  );
}
