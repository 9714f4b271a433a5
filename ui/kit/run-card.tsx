import type { ReactNode } from "react";
import styles from "./run-card.module.css";
import { Signs } from "./signs.tsx";
import { ProgressBar, type Step, Steps } from "./steps.tsx";

export interface RunCardProps {
  /** What is being made. */
  title?: ReactNode;
  steps: readonly Step[];
  /** Where the step that is under way has parts: the one being made, from 1. */
  part?: { number: number; of: number };
  note?: ReactNode;
}

/** A job that runs, and how far it has come. */
export function RunCard({ title, steps, part, note }: RunCardProps) {
  const present = steps.find(({ state }) => state === "active" || state === "failed");
  const count = present?.count ?? (part && part.of > 1 && `${part.number}/${part.of}`);
  return (
    <div className={styles.card}>
      {title && (
        <header>
          <Signs>{title}</Signs>
        </header>
      )}
      <Steps across steps={steps.map((step) => (step === present ? { ...step, count } : step))} />
      <ProgressBar label={typeof title === "string" ? title : "Progress"} value={shareDone(steps, part)} />
      {note && (
        <p>
          <Signs>{note}</Signs>
        </p>
      )}
    </div>
  );
}

/** Each step is the same way, whatever its length in time. */
function shareDone(steps: readonly Step[], part: RunCardProps["part"]): number {
  const done = steps.filter(({ state }) => state === "done").length;
  const isUnderWay = steps.some(({ state }) => state === "active");
  return (done + (isUnderWay && part ? (part.number - 1) / part.of : 0)) / steps.length;
}
