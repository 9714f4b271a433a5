import { useAdChatStore } from "../stores/ad-chat.ts";
import { useCastStore } from "../stores/cast.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { useMediaBinStore } from "../stores/media-bin.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { useTakesStore } from "../stores/takes.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { forgetScript } from "./breakdown.ts";

/** Another film: nothing of the last one stays but the user's actors. */
export function clearFilmStores(): void {
  clearStoredFilm();
  forgetScript();
  useTimelineStore.getState().clearTimeline();
  useMediaBinStore.getState().clearBin();
  useImportedMediaStore.getState().clearImportedMedia();
  useComposeStore.getState().clearComposeTakes();
  useDirectRunStore.getState().clearRuns();
  useAdChatStore.getState().resetForProject();
  useProjectStore.setState({ worldBuilder: null, selectedSceneNumber: null });
}

/** What opening the film brings back from disk. Its cut stays, with its undo, and all that was never stored. */
export function clearStoredFilm(): void {
  useProductionStore.getState().clearProduction();
  useTakesStore.getState().clearAllTakes();
  useCastStore.getState().setCasting();
  useScreenplayStore.getState().clearScreenplay();
  useScreenplayStore.getState().clearChainedScenes();
  if (!isRendering()) useDirectRunStore.getState().clearRuns();
  useProjectStore.setState({
    keyScene: null,
    lookbookFrames: {},
    sceneContinuity: {},
    productionLookResults: {},
    contentMode: "live-action",
    animationStyleId: null,
    customAnimationStyle: null,
  });
}

function isRendering(): boolean {
  const run = useDirectRunStore.getState().actionGeneration;
  return run !== null && run.phase !== "done";
}
