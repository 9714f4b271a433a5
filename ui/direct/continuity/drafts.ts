import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";
import type { ContinuityDraft } from "./rows.ts";

const nothing: ContinuityDraft = { wardrobes: {}, accepted: [] };

/** By the scene's number, for the open film. */
const useDrafts = createStore<{ ofScene: Record<number, ContinuityDraft> }>(() => ({ ofScene: {} }));

useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.id !== before.currentProject?.id) useDrafts.setState({ ofScene: {} });
});

export function useContinuityDraft(sceneNumber: number) {
  const draft = useDrafts(({ ofScene }) => ofScene[sceneNumber]) ?? nothing;
  const change = (patch: Partial<ContinuityDraft>) =>
    useDrafts.setState(({ ofScene }) => ({
      ofScene: { ...ofScene, [sceneNumber]: { ...nothing, ...ofScene[sceneNumber], ...patch } },
    }));
  return [draft, change] as const;
}
