import { useEffect, useState } from "react";
import { VideoQualityPicker } from "../../film/video-quality-picker.tsx";
import { Button } from "../../kit/button.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Steps } from "../../kit/steps.tsx";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useCastModeMemory } from "../board/cast-mode-memory.ts";
import styles from "./auditions.module.css";
import { runAudition } from "./run-audition.ts";
import { type AuditionRun, endRun, filmingStep, runIn, stepLabels } from "./runs.ts";

/** Starts the scene's audition, and shows how far it is. */
export function RunBox({
  sceneNumber,
  isLocked,
  isFirst,
}: {
  sceneNumber: number;
  isLocked: boolean;
  /** Nobody has auditioned for the scene yet. */
  isFirst: boolean;
}) {
  const film = projectToken();
  const run = useCastModeMemory(({ runs }) => runIn(runs, film, sceneNumber));
  const { selectedVideoModel, setSelectedVideoModel } = useProjectStore();
  if (run && !run.error) return <Progress run={run} />;
  return (
    <section className={styles.run} aria-label="Audition">
      {run?.error && <ErrorBox message={run.error} onDismiss={() => endRun({ film, sceneNumber })} />}
      <Button
        tone="gold"
        size="large"
        disabled={isLocked}
        data-tip={isLocked ? "Unlock casting to run an audition" : undefined}
        onClick={() => void runAudition(sceneNumber)}
      >
        {isFirst ? "Start Audition" : "New Audition"}
      </Button>
      <VideoQualityPicker
        selected={selectedVideoModel}
        onChange={setSelectedVideoModel}
        estimatedDurationSecs={15}
      />
    </section>
  );
}

const states = { pending: "waiting", active: "active", done: "done" } as const;

function Progress({ run: { steps, filmingSince } }: { run: AuditionRun }) {
  const seconds = useSecondsSince(steps[filmingStep] === "active" ? filmingSince : undefined);
  return (
    <section className={styles.run} aria-label="Audition">
      <Steps
        steps={stepLabels.map((label, step) => ({
          label,
          state: states[steps[step]!],
          count: step === filmingStep && seconds > 0 ? `(${seconds}s)` : undefined,
        }))}
      />
      <p>This usually takes 3–6 minutes. Great filmmaking takes time.</p>
    </section>
  );
}

function useSecondsSince(start: number | undefined): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (start === undefined) return;
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, [start]);
  return start === undefined ? 0 : Math.max(0, Math.floor((now - start) / 1000));
}
