import type { ReactNode } from "react";
import { Icon } from "./icon.tsx";
import { Signs } from "./signs.tsx";
import { Spinner } from "./spinner.tsx";
import styles from "./steps.module.css";

export interface Step {
  label: string;
  state: "waiting" | "active" | "done" | "failed";
  detail?: ReactNode;
  /** After the label: "1/2", "queued". */
  count?: ReactNode;
}

/** How far a long job has come. `across` puts the steps into one row where there is room for it. */
export function Steps({ steps, across = false }: { steps: readonly Step[]; across?: boolean }) {
  return (
    <ol className={styles.steps} data-across={across ? "" : undefined}>
      {steps.map((step) => (
        <li
          key={step.label}
          className={styles.step}
          data-state={step.state}
          aria-current={step.state === "active" ? "step" : undefined}
        >
          <span className={styles.mark}>
            {step.state === "active" && <Spinner size={14} />}
            {step.state === "done" && <Icon name="check" />}
            {step.state === "failed" && <Icon name="close" />}
          </span>
          <span className={styles.words}>
            <Signs>{step.label}</Signs>
            {step.count && <span className={styles.count}>{step.count}</span>}
            {step.detail && <span className={styles.detail}>{step.detail}</span>}
          </span>
        </li>
      ))}
    </ol>
  );
}

/** `value` from 0 to 1; without it the bar only says that something goes on. */
export function ProgressBar({ value, label }: { value?: number; label: string }) {
  const percent = value === undefined ? undefined : Math.round(Math.min(Math.max(value, 0), 1) * 100);
  return (
    <div
      className={styles.bar}
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      data-unknown={percent === undefined ? "" : undefined}
    >
      <i style={percent === undefined ? undefined : { width: `${percent}%` }} />
    </div>
  );
}
