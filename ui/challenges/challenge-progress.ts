import { remembered } from "../kit/remembered.ts";
import { createStore } from "../stores/create-store.ts";

/** How far the user is with the challenges. What is begun is remembered on this computer, what is completed by the
 *  backend. */
export interface ChallengeProgress {
  completed: ReadonlySet<string>;
  /** The numbers of the steps that are done, by challenge. */
  doneSteps: Record<string, number[]>;

  /** Another user, or a new start: only what the backend says counts. */
  forgetCompleted(): void;
  addCompleted(ids: string[]): void;
  markStepDone(challengeId: string, stepNumber: number): void;
  isStepDone(challengeId: string, stepNumber: number): boolean;
  /** The way there need not be remembered any more. */
  markCompleted(challengeId: string): void;
}

const keptSteps = remembered<Record<string, { completedSteps: number[] }>>("qvtr_challenge_progress", {});

export const useChallengeProgress = createStore<ChallengeProgress>((set, get) => {
  function keepSteps(doneSteps: Record<string, number[]>): void {
    set({ doneSteps });
    const steps = Object.entries(doneSteps).map(([id, completedSteps]) => [id, { completedSteps }]);
    keptSteps.write(Object.fromEntries(steps));
  }

  return {
    completed: new Set(),
    doneSteps: Object.fromEntries(
      Object.entries(keptSteps.read()).map(([id, { completedSteps }]) => [id, completedSteps]),
    ),

    forgetCompleted: () => set({ completed: new Set() }),
    addCompleted: (ids) => set(({ completed }) => ({ completed: new Set([...completed, ...ids]) })),
    markStepDone(challengeId, stepNumber) {
      const { doneSteps, isStepDone } = get();
      if (isStepDone(challengeId, stepNumber)) return;
      keepSteps({ ...doneSteps, [challengeId]: [...(doneSteps[challengeId] ?? []), stepNumber] });
    },
    isStepDone: (challengeId, stepNumber) => get().doneSteps[challengeId]?.includes(stepNumber) ?? false,
    markCompleted(challengeId) {
      get().addCompleted([challengeId]);
      const { [challengeId]: _, ...others } = get().doneSteps;
      keepSteps(others);
    },
  };
});
