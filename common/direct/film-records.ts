import type { ActorRecord } from "../cast.ts";
import type { SceneContinuity } from "../continuity.ts";
import type { CharacterRecord, LocationRecord, SceneRecord } from "../production.ts";
import type { ScreenplayDocument } from "../screenplay/document.ts";

/** What is read of a film when one of its scenes is shown or filmed. */
export interface FilmRecords {
  screenplay: ScreenplayDocument | null;
  scenes: SceneRecord[];
  characters: CharacterRecord[];
  locations: LocationRecord[];
  sceneContinuity: SceneContinuity;
  whoPlays(characterName: string): ActorRecord<unknown> | undefined;
}
