import { Icon } from "../../kit/icon.tsx";
import { Signs } from "../../kit/signs.tsx";
import styles from "./create-panel.module.css";

export interface CreateStepHeaderProps {
  step: number;
  title: string;
  /** What was chosen, in a few words. */
  chosen: string;
  isOpen: boolean;
  isComplete: boolean;
  onToggle: () => void;
}

export function CreateStepHeader({
  step,
  title,
  chosen,
  isOpen,
  isComplete,
  onToggle,
}: CreateStepHeaderProps) {
  return (
    <button type="button" className={styles.head} aria-expanded={isOpen} onClick={onToggle}>
      <small>STEP {step}</small>
      <span className={styles.state}>
        {isComplete && (
          <span role="img" aria-label="Complete" className={styles.complete}>
            <Icon name="check" size={12} />
          </span>
        )}
        <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={12} />
      </span>
      <b>{title}</b>
      <span className={styles.chosen}>
        <Signs>{chosen}</Signs>
      </span>
    </button>
  );
}
