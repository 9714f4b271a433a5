import { sceneKey } from "../../../common/continuity.ts";
import type { CoverageProgressEvent } from "../../../common/direct/run.ts";
import { sceneTitle } from "../../../common/screenplay/scene-numbers.ts";
import { RunCard } from "../../kit/run-card.tsx";
import type { Step } from "../../kit/steps.tsx";
import { type ActionGenerationState, useDirectRunStore } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useCurrentRun } from "../room-state.ts";
import { otherFilmOf } from "../run-progress.ts";
import styles from "./run.module.css";

/** How far the take is that is being filmed. */
export function RunPanel() {
  return (
    <div className={styles.progress}>
      <Progress />
    </div>
  );
}

function Progress() {
  const run = useDirectRunStore((state) => state.actionGeneration);
  const order = useCurrentRun((state) => state.order);
  const selected = useProjectStore((state) => state.selectedSceneNumber);
  const scenes = useProductionStore((state) => state.scenes);
  const hasStoryboard = useProjectStore((state) =>
    Boolean(state.sceneContinuity[sceneKey(run?.sceneNumber ?? 0)]?.storyboard?.frames?.length),
  );
  if (!run || !order) return null;

  const { phase, segment, totalSegments, sceneNumber } = run;
  const part = segment && totalSegments ? { number: segment, of: totalSegments } : undefined;
  const scene = sceneNumber > 0 && sceneNumber !== selected ? sceneTitle(scenes, sceneNumber) : undefined;
  const otherFilm = otherFilmOf(order);
  const { coverage, ordered } = order.about;
  const title = otherFilm ? `Filming in ${otherFilm}` : scene;
  if (coverage && !order.isLate) {
    return (
      <RunCard
        title={["🎬 Filming Coverage", title ?? (sceneNumber > 0 && sceneTitle(scenes, sceneNumber))]
          .filter(Boolean)
          .join(" — ")}
        steps={coverageSteps(coverage, run)}
        part={part}
        note="Go work on other scenes — all 3 takes will land in your Edit tab."
      />
    );
  }
  if (ordered.isPickupShot) {
    return (
      <RunCard
        title="⚡ Rendering Pickup Shot…"
        steps={stepsAt(phase, ["shooting", "finalizing"], ["Shooting Pickup…", "Finalizing…"], "first")}
        part={part}
        note="You can switch scenes — result appears when done."
      />
    );
  }
  return (
    <RunCard
      title={title}
      steps={stepsAt(phase, sceneStages, sceneSteps)}
      part={part}
      note={
        hasStoryboard
          ? "🎬 Storyboard locked in. Go work on other scenes — we'll show the take when it's ready."
          : "Generation continues if you navigate away."
      }
    />
  );
}

const sceneStages = ["preparing", "planning", "shooting", "finalizing"];
const sceneSteps = ["Preparing Cast…", "Planning Segments…", "Shooting…", "Finalizing…"];

/** The last step is over when the take is there. `start` is what is under way before the run has said anything. */
function stepsAt(phase: string, stages: string[], labels: string[], start?: "first"): Step[] {
  const at = Math.max(stages.indexOf(phase), start ? 0 : -1);
  return labels.map((label, i) => ({ label, state: i < at ? "done" : i === at ? "active" : "waiting" }));
}

function coverageSteps(
  { currentIndex, actor1Name, actor2Name }: CoverageProgressEvent,
  { phase, segment, totalSegments }: ActionGenerationState,
): Step[] {
  const words: Record<string, string> = { planning: "planning…", finalizing: "finalizing…" };
  const now =
    phase === "shooting" && segment && totalSegments
      ? `${segment}/${totalSegments}`
      : (words[phase] ?? "rendering…");
  return ["🎬 Master", `👤 Single — ${actor1Name}`, `👤 Single — ${actor2Name}`].map((label, i) => ({
    label,
    state: i < currentIndex ? "done" : i === currentIndex ? "active" : "waiting",
    count: i === currentIndex ? now : i > currentIndex && "queued",
  }));
}

/** What the ACTION button says meanwhile. */
export function wordsFor(phase: string): string {
  const words: Record<string, string> = {
    preparing: "Preparing Cast…",
    planning: "Planning…",
    shooting: "Shooting…",
    finalizing: "Finalizing…",
  };
  return words[phase] ?? "Generating…";
}
