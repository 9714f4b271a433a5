import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";

/** The pictures that were accepted, by the scene's number, for the open film. They count once the scene is locked. */
const useAccepted = createStore<{ ofScene: Record<number, readonly string[]> }>(() => ({ ofScene: {} }));

useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.id !== before.currentProject?.id) useAccepted.setState({ ofScene: {} });
});

const none: readonly string[] = [];

export function useAcceptedShots(sceneNumber: number) {
  const accepted = useAccepted(({ ofScene }) => ofScene[sceneNumber]) ?? none;
  const change = (paths: readonly string[]) =>
    useAccepted.setState(({ ofScene }) => ({ ofScene: { ...ofScene, [sceneNumber]: paths } }));
  return [accepted, change] as const;
}
