import type { AuditionProgressEvent } from "../../../bridge/contracts/cast.ts";
import { useCastModeMemory } from "../board/cast-mode-memory.ts";

/** A scene's audition while it is filmed. It belongs to its scene, whatever is looked at meanwhile. */
export interface AuditionRun {
  /** The `projectToken()` of when it began. */
  film: string | null;
  /** The same film as the main process knows it. */
  projectPath: string | null;
  sceneNumber: number;
  steps: readonly ("pending" | "active" | "done")[];
  /** When the camera started, in milliseconds. */
  filmingSince?: number;
  /** Why it failed. */
  error?: string;
}

type Place = Pick<AuditionRun, "film" | "sceneNumber">;

export const stepLabels = [
  "Reading scene and dialogue",
  "Generating cast reference image…",
  "Planning shots with Gemini…",
  "Rendering with Kling O3 Pro…",
  "Saving to actor libraries…",
];
export const filmingStep = 3;

export function runIn(runs: readonly AuditionRun[], film: string | null, sceneNumber: number) {
  return runs.find((run) => run.film === film && run.sceneNumber === sceneNumber);
}

export function beginRun(place: Place & Pick<AuditionRun, "projectPath">): void {
  const steps = stepLabels.map((_, step) => (step === 0 ? ("active" as const) : ("pending" as const)));
  useCastModeMemory.setState(({ runs }) => ({ runs: [...others(runs, place), { ...place, steps }] }));
}

/** With a reason the run failed, and stays to say so. */
export function endRun(place: Place, error?: string): void {
  useCastModeMemory.setState(({ runs }) => {
    const run = runIn(runs, place.film, place.sceneNumber);
    const failed = run && error !== undefined ? [{ ...run, steps: [], error }] : [];
    return { runs: [...others(runs, place), ...failed] };
  });
}

/** Tells whether anybody here waits for this audition. */
export function showProgress({ projectPath, sceneNumber, step, status }: AuditionProgressEvent): boolean {
  const { runs } = useCastModeMemory.getState();
  const run = runs.find(
    (each) => each.projectPath === projectPath && each.sceneNumber === sceneNumber && !each.error,
  );
  if (!run) return false;
  const filmingSince = step === filmingStep && status === "active" ? Date.now() : run.filmingSince;
  const next = { ...run, steps: run.steps.with(step, status), filmingSince };
  useCastModeMemory.setState({ runs: runs.map((each) => (each === run ? next : each)) });
  return true;
}

function others(runs: readonly AuditionRun[], { film, sceneNumber }: Place): AuditionRun[] {
  return runs.filter((run) => run.film !== film || run.sceneNumber !== sceneNumber);
}
