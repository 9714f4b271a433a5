import { useEffect } from "react";
import { useKeys } from "../kit/keys.ts";
import { appBridge, offerOnAppBridge } from "../stores/app-bridge.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { runAction, sceneForKey } from "./action.ts";
import { DirectView } from "./direct-view.tsx";
import { runDirectorPipelineForScene } from "./film-for-assistant.ts";
import { PickupDialog } from "./pickup/pickup-dialog.tsx";
import { useIsFilming } from "./run-progress.ts";
import { renderLocationImage, renderLooks, renderOpeningFrame } from "./scene/paint.ts";

/** Always there: other rooms have scenes filmed and pickup shots taken from where they are. */
export function DirectTab({ isShown }: { isShown: boolean }) {
  usePendingAction();
  useActionKey();
  useEffect(
    () =>
      offerOnAppBridge({
        runDirectorPipelineForScene: (shownNumber) => void runDirectorPipelineForScene(shownNumber),
        paintLocation: renderLocationImage,
        paintLooks: renderLooks,
        paintOpeningFrame: (sceneNumber) => renderOpeningFrame(sceneNumber, { withActors: true }),
      }),
    [],
  );
  return (
    <>
      {isShown && <DirectView />}
      <PickupDialog />
    </>
  );
}

/** The script and the scene cards press ACTION for a scene, which is filmed once it is selected here. */
function usePendingAction(): void {
  const pending = useDirectRunStore((state) => state.pendingActionPayload);
  const isThere = useProjectStore((state) => state.selectedSceneNumber === pending?.sceneNumber);
  const isKnown = useProductionStore((state) =>
    state.scenes.some(({ number }) => number === pending?.sceneNumber),
  );
  useEffect(() => {
    if (!pending || !isThere || !isKnown) return;
    const { sceneNumber, directorNotes } = pending;
    useDirectRunStore.getState().setPendingActionPayload(null);
    void runAction({ sceneNumber, ...(directorNotes.trim() && { notes: { directorNotes } }) });
  }, [pending, isThere, isKnown]);
}

/** ACTION by key works everywhere but where the same keys compose. */
function useActionKey(): void {
  const mode = useProjectStore((state) => state.appMode);
  const mayFilm = !useIsFilming() && mode !== "compose";
  const act = () => {
    appBridge.takeInScript?.();
    const { setSelectedScene, setAppMode } = useProjectStore.getState();
    const sceneNumber = sceneForKey();
    if (!sceneNumber) return;
    setSelectedScene(sceneNumber);
    if (mode !== "direct") setAppMode("direct");
    void runAction({ sceneNumber });
  };
  useKeys({ "mod+enter": mayFilm && act }, { inText: true });
}
