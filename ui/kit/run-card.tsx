import { type ReactNode, useEffect, useState } from "react";
import { dollars } from "../../common/prices.ts";
import { clockTime } from "../../common/words.ts";
import { Button, IconButton } from "./button.tsx";
import { Icon } from "./icon.tsx";
import { rehearsalTip } from "./rehearsal.tsx";
import styles from "./run-card.module.css";
import { Signs } from "./signs.tsx";
import { Spinner } from "./spinner.tsx";
import { ProgressBar, type Step, Steps } from "./steps.tsx";

export interface RunCardProps {
  /** What is being made. */
  title?: ReactNode;
  steps: readonly Step[];
  /** Where the step that is under way has parts: the one being made, from 1. */
  part?: { number: number; of: number };
  /** When it began, in milliseconds: the card counts from there. */
  startedAt?: number;
  /** US dollars. */
  price?: number;
  note?: ReactNode;
  /** Only where the job can be stopped. */
  onStop?: () => void;
  isStopping?: boolean;
  /** "small" is one line in a list. */
  size?: "small" | "large";
}

/** A job that runs: how far it has come, how long it takes and what it costs. */
export function RunCard({
  title,
  steps,
  part,
  startedAt,
  price,
  note,
  onStop,
  isStopping = false,
  size = "large",
}: RunCardProps) {
  const present = steps.find(({ state }) => state === "active" || state === "failed");
  const count = present?.count ?? (part && part.of > 1 && `${part.number}/${part.of}`);
  const facts = (
    <>
      {startedAt !== undefined && <Elapsed since={startedAt} />}
      {price !== undefined && <span data-tip={rehearsalTip}>{dollars(price)}</span>}
    </>
  );
  const bar = (
    <ProgressBar label={typeof title === "string" ? title : "Progress"} value={shareDone(steps, part)} />
  );

  if (size === "small") {
    return (
      <div className={styles.small} data-failed={present?.state === "failed" ? "" : undefined}>
        {present?.state === "failed" ? <Icon name="close" size={14} /> : <Spinner size={14} />}
        <b className={styles.title}>
          <Signs>{title}</Signs>
        </b>
        <span className={styles.present}>
          {present?.label} {count}
        </span>
        <span className={styles.facts}>{facts}</span>
        {onStop && <IconButton icon="stop" size="small" label="Stop" waiting={isStopping} onClick={onStop} />}
        {bar}
      </div>
    );
  }
  return (
    <div className={styles.card}>
      {(title || startedAt !== undefined || price !== undefined || onStop) && (
        <header>
          <b className={styles.title}>
            <Signs>{title}</Signs>
          </b>
          <span className={styles.facts}>{facts}</span>
          {onStop && (
            <Button size="small" icon="stop" waiting={isStopping} onClick={onStop}>
              {isStopping ? "Stopping…" : "Stop"}
            </Button>
          )}
        </header>
      )}
      <Steps across steps={steps.map((step) => (step === present ? { ...step, count } : step))} />
      {bar}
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

function Elapsed({ since }: { since: number }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, []);
  return <span>{clockTime((now - since) / 1000)}</span>;
}
