import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProjectStore } from "../stores/project.ts";

/** ACTION for a scene from another place than the Direct tab, which films it and shows how that goes. */
export function pressAction(sceneNumber: number): void {
  const { setAppMode, setSelectedScene } = useProjectStore.getState();
  setAppMode("direct");
  setSelectedScene(sceneNumber);
  useDirectRunStore.getState().setPendingActionPayload({ sceneNumber, directorNotes: "" });
}
