import { activeChallenges, type ChallengeRecord } from "../../common/challenges.ts";
import { fireWindowEvent } from "../window-events.ts";
import { useChallengeProgress } from "./challenge-progress.ts";

/** Marks the steps of the challenges as the user takes them, whether or not they accepted a challenge. Until the answer
 *  is called. */
export function followChallengeSteps(): () => void {
  const events = new Set(activeChallenges.flatMap(({ steps }) => steps.map(({ event }) => event)));
  const hear = (event: Event) => takeSteps(event.type, (event as CustomEvent).detail ?? {});
  for (const event of events) window.addEventListener(event, hear);
  return () => {
    for (const event of events) window.removeEventListener(event, hear);
  };
}

/** One event can complete several steps that follow each other. */
function takeSteps(event: string, detail: Record<string, unknown>): void {
  const { completed, isStepDone, markStepDone, markCompleted } = useChallengeProgress.getState();
  for (const challenge of activeChallenges) {
    if (completed.has(challenge.id)) continue;
    const { id, steps } = challenge;
    for (const step of steps) {
      if (step.event !== event || isStepDone(id, step.stepNumber)) continue;
      if (!isNext(challenge, step.stepNumber) || !step.condition(detail)) continue;
      markStepDone(id, step.stepNumber);
      fireWindowEvent("challenge:step_complete", {
        challengeId: id,
        stepNumber: step.stepNumber,
        totalSteps: steps.length,
      });
      if (!steps.every(({ stepNumber }) => isStepDone(id, stepNumber))) continue;
      markCompleted(id);
      const { challengeNumber, title, points } = challenge;
      fireWindowEvent("challenge:complete", { challengeId: id, challengeNumber, title, points });
    }
  }
}

function isNext({ id, requiresInOrder }: ChallengeRecord, stepNumber: number): boolean {
  return (
    !requiresInOrder || stepNumber === 1 || useChallengeProgress.getState().isStepDone(id, stepNumber - 1)
  );
}
