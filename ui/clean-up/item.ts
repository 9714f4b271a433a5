import type { SceneContinuity } from "../../common/continuity.ts";
import type { CharacterRecord } from "../../common/production.ts";
import type { TakeRecord } from "../../common/takes.ts";
import type { Actor, Audition } from "../stores/cast.ts";

/** One thing that can be deleted. */
export interface CleanUpItem {
  id: string;
  sceneNumber: number;
  /** A take may have no file. */
  path: string | undefined;
  label: string;
  remark?: string;
  /** Rated great: nobody loses it by one press. */
  isGreat?: boolean;
  /** Whether something else shows the file, which then stays. */
  isShared(): boolean;
  /** Takes it out of the film's records. */
  remove(isShared: boolean): void;
}

/** What is looked through. */
export interface FilmMedia {
  takes: TakeRecord[];
  auditions: Audition[];
  actors: Actor[];
  characters: CharacterRecord[];
  sceneContinuity: SceneContinuity;
}
