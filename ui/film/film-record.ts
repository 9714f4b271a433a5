import type { ProjectRecord } from "../../common/project.ts";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import {
  filterCharactersToScript,
  filterLocationsToScript,
  isCharacterKept,
  isLocationKept,
} from "../../common/screenplay/breakdown.ts";
import { hasScriptText } from "../../common/screenplay/stored-screenplay.ts";
import { appBridge } from "../stores/app-bridge.ts";
import { useCastStore } from "../stores/cast.ts";
import { defaultShots, useProductionStore } from "../stores/production.ts";
import { filmSettings, useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { useTakesStore } from "../stores/takes.ts";
import { cutInStores, holdsCut } from "./cut-in-stores.ts";

export type Film = ReturnType<typeof filmInStores>;

/** All that the stores hold of the film and a save brings to disk. */
export function filmInStores() {
  const { characters, locations, actors, scenes, shots } = useProductionStore.getState();
  const { actors: castActors, castAssignments, auditions: castAuditions } = useCastStore.getState();
  const { keyScene, lookbookFrames, sceneContinuity, worldBuilder } = useProjectStore.getState();
  const { screenplayJSON } = useScreenplayStore.getState();
  return {
    // An empty page is no script yet: a tab that merely shows one changes nothing.
    screenplay: hasScriptText(screenplayJSON) ? screenplayJSON : null,
    takes: useTakesStore.getState().takes,
    settings: filmSettings(),
    ...{ characters, locations, actors, scenes, shots },
    ...{ castActors, castAssignments, castAuditions },
    ...{ keyScene, lookbookFrames, sceneContinuity, worldBuilder },
    cut: cutInStores(),
  };
}

/** Whether a film-maker would miss any of it. A look that was chosen for an empty page is chosen again in a moment. */
export function holdsWork(film: Film): boolean {
  const { screenplay, characters, locations, takes, castAuditions, settings, cut, worldBuilder } = film;
  return (
    Boolean(screenplay || settings.personalDirectingStyle?.trim() || settings.lookStyleCustom?.trim()) ||
    characters.some((character) => character.source === "manual" || isCharacterKept(character, film)) ||
    locations.some(isLocationKept) ||
    takes.length + castAuditions.length > 0 ||
    holdsCut(cut) ||
    (worldBuilder !== null && worldBuilder.status !== "untrained")
  );
}

/** What was typed in the last half second is on the page only; every saver calls this first. */
export function takeInLastWords(): void {
  appBridge.getScreenplayJSON?.();
}

export function recordOf(film: Film): ProjectRecord {
  const script = scriptBlocks(film.screenplay);
  return {
    ...film,
    characters: filterCharactersToScript(film, script),
    locations: filterLocationsToScript(film.locations, script),
    shots: film.shots.length > 0 ? film.shots : defaultShots,
  };
}
