import type { FilmRecords } from "../../common/direct/film-records.ts";
import { useCastStore } from "../stores/cast.ts";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";

/** The open film as its scenes are shown and packed from it, at this moment. */
export function filmRecords(): FilmRecords {
  const { scenes, characters, locations } = useProductionStore.getState();
  const { sceneContinuity } = useProjectStore.getState();
  const { whoPlays } = useCastStore.getState();
  return {
    screenplay: useScreenplayStore.getState().screenplayJSON,
    ...{ scenes, characters, locations, sceneContinuity, whoPlays },
  };
}
