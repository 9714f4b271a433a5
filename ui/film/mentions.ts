import { plainPath } from "../../common/local-path.ts";
import { countShown } from "../../common/shown-files.ts";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { cutInStores } from "./cut-in-stores.ts";

/** How many places of the film and of the actor library show a picture. */
export function countMentions(path: string): number {
  const { currentProject, keyScene, lookbookFrames, sceneContinuity, productionLookResults } =
    useProjectStore.getState();
  const { characters, locations, scenes, actors: earlierActors } = useProductionStore.getState();
  const film = [currentProject?.settings, keyScene, lookbookFrames, sceneContinuity, productionLookResults];
  const people = [characters, locations, scenes, earlierActors, useCastStore.getState().actors];
  return countShown([film, people, useTakesStore.getState().takes, cutInStores()], plainPath(path));
}
