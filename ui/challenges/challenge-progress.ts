import { readLocal, writeLocal } from "../local-storage.ts";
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

const storageKey = "qvtr_challenge_progress";

export const useChallengeProgress = createStore<ChallengeProgress>((set, get) => {
  function keepSteps(doneSteps: Record<string, number[]>): void {
    set({ doneSteps });
    const stored = Object.entries(doneSteps).map(([id, completedSteps]) => [id, { completedSteps }]);
    writeLocal(storageKey, JSON.stringify(Object.fromEntries(stored)));
  }

  return {
    completed: new Set(),
    doneSteps: storedSteps(),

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

function storedSteps(): Record<string, number[]> {
  try {
    const stored: Record<string, { completedSteps: number[] }> = JSON.parse(readLocal(storageKey) ?? "{}");
    return Object.fromEntries(
      Object.entries(stored).map(([id, { completedSteps }]) => [id, [...completedSteps]]),
    );
  } catch {
    return {};
  }
}
