import { onFilmOpened } from "../film/in-its-film.ts";
import { offerOnAppBridge } from "../stores/app-bridge.ts";
import { castCharacter } from "./operations/casting.ts";
import { awaitSessions, createActorFromDescription } from "./operations/casting-session.ts";
import { buildCostBreakdown, getScenePipelineInfo } from "./operations/costs.ts";
import {
  generateLocationForScene,
  generateOpeningFrameForScene,
  generateScreenTestsForScene,
  lockScene,
  setDirectorNotes,
  setSceneDuration,
} from "./operations/scenes.ts";
import { applyStyle, prepareProduction, setAspectRatio } from "./operations/style.ts";
import { assembleRoughCut, navigateToTab, rateTake } from "./operations/takes.ts";

/** What the Assistant Director can do in the studio: the same as its user, in the same ways. */
export function registerAdOperations(): () => void {
  const stopListening = onFilmOpened(() => void awaitSessions());
  const withdraw = offerOnAppBridge({
    generateLocationForScene,
    generateScreenTestsForScene,
    generateOpeningFrameForScene,
    buildCostBreakdown,
    getScenePipelineInfo,
    castCharacter,
    applyStyle,
    createActorFromDescription,
    navigateToTab,
    setSceneDuration,
    lockScene,
    setDirectorNotes,
    rateTake,
    prepareProduction,
    assembleRoughCut,
    setAspectRatio,
  });
  return () => {
    stopListening();
    withdraw();
  };
}
