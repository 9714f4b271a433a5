import { Icon } from "../kit/icon.tsx";
import { Spinner } from "../kit/spinner.tsx";
import styles from "./sound.module.css";

/** The round button that plays a voice, and stops it. */
export function VoiceButton({
  label,
  isPlaying,
  waiting = false,
  disabled,
  onPress,
}: {
  /** What it plays, for assistive tools. */
  label: string;
  isPlaying: boolean;
  waiting?: boolean;
  disabled?: boolean;
  onPress: () => void;
}) {
  return (
    <button
      type="button"
      className={styles.play}
      aria-label={`${isPlaying ? "Pause" : "Play"} ${label}`}
      data-tip={isPlaying ? "Pause" : "Play"}
      data-playing={isPlaying ? "" : undefined}
      disabled={disabled}
      onClick={(event) => {
        // It often stands on a card that can be pressed as well.
        event.stopPropagation();
        if (!waiting) onPress();
      }}
    >
      {waiting ? <Spinner /> : <Icon name={isPlaying ? "pause" : "play"} />}
    </button>
  );
}
