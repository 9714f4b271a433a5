import type { SceneContinuity } from "../../common/continuity.ts";
import type { CharacterRecord } from "../../common/production.ts";
import type { TakeRecord } from "../../common/takes.ts";
import type { Deletable } from "../film/delete-items.ts";
import type { Actor, Audition } from "../stores/cast.ts";

/** One thing that can be deleted. */
export interface CleanUpItem extends Deletable {
  id: string;
  sceneNumber: number;
  label: string;
  remark?: string;
  /** Rated great: nobody loses it by one press. */
  isGreat?: boolean;
}

/** What is looked through. */
export interface FilmMedia {
  takes: TakeRecord[];
  auditions: Audition[];
  actors: Actor[];
  characters: CharacterRecord[];
  sceneContinuity: SceneContinuity;
}
