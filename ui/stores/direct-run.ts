import type { DirectorProgressEvent } from "../../common/direct/run.ts";
import { patched } from "../../common/records.ts";
import { createStore } from "./create-store.ts";

/** The render that the window follows, and what other rooms ask of the Direct tab. Nothing of it is saved. */
export interface DirectRunStore {
  actionGeneration: ActionGenerationState | null;
  /** What a run reports about the voices of its scene. */
  voiceWarning: { sceneNumber?: number; message: string } | null;
  /** A render that the Direct tab is to start. Without words the scene's own direction goes for it. */
  pendingActionPayload: { sceneNumber: number; directorNotes: string } | null;
  /** Each rise opens the pickup-shot dialog. */
  triggerPickupModal: number;
  /** Where the pickup shot belongs; null for the pickup bin. */
  pickupSceneNumber: number | null;
  /** What the Direct tab selects when it shows that scene. */
  pendingTakeSelection: { sceneNumber: number; takeId: string } | null;
  /** Rises with each picture that was painted for the film: what lists pictures reads again. */
  paintedPictures: number;

  startActionGeneration(sceneNumber: number): void;
  updateActionProgress(phase: string, segment?: number, totalSegments?: number): void;
  setActionError(message: string): void;
  clearActionGeneration(): void;
  setVoiceWarning(warning: DirectRunStore["voiceWarning"]): void;
  setPendingActionPayload(payload: DirectRunStore["pendingActionPayload"]): void;
  incrementTriggerPickupModal(): void;
  setPickupSceneNumber(sceneNumber: number | null): void;
  setPendingTakeSelection(selection: DirectRunStore["pendingTakeSelection"]): void;
  /** Another film is open: its scenes have no runs yet. */
  clearRuns(): void;
}

export interface ActionGenerationState {
  sceneNumber: number;
  phase: "preparing" | DirectorProgressEvent["phase"] | (string & {});
  segment: number | null;
  totalSegments: number | null;
  error: string | null;
}

export const useDirectRunStore = createStore<DirectRunStore>((set, get) => {
  const changeRun = (patch: Partial<ActionGenerationState>) =>
    set(({ actionGeneration }) => ({
      actionGeneration: actionGeneration && patched(actionGeneration, patch),
    }));

  return {
    actionGeneration: null,
    voiceWarning: null,
    pendingActionPayload: null,
    triggerPickupModal: 0,
    pickupSceneNumber: null,
    pendingTakeSelection: null,
    paintedPictures: 0,

    startActionGeneration: (sceneNumber) =>
      set({
        actionGeneration: {
          sceneNumber,
          phase: "preparing",
          segment: null,
          totalSegments: null,
          error: null,
        },
      }),
    updateActionProgress: (phase, segment, totalSegments) =>
      changeRun({ phase, segment: segment ?? null, totalSegments: totalSegments ?? null }),
    setActionError: (error) => changeRun({ error, phase: "done" }),
    clearActionGeneration: () => set({ actionGeneration: null }),
    setVoiceWarning: (voiceWarning) => set({ voiceWarning }),
    setPendingActionPayload: (pendingActionPayload) => set({ pendingActionPayload }),
    incrementTriggerPickupModal: () => set({ triggerPickupModal: get().triggerPickupModal + 1 }),
    setPickupSceneNumber: (pickupSceneNumber) => set({ pickupSceneNumber }),
    setPendingTakeSelection: (pendingTakeSelection) => set({ pendingTakeSelection }),
    clearRuns: () =>
      set({
        ...{ actionGeneration: null, voiceWarning: null, pendingActionPayload: null },
        pickupSceneNumber: null,
      }),
  };
});
