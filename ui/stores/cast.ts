import { type ActorRecord, dropPlaceholderActors } from "../../common/cast.ts";
import { bridge } from "../bridge.ts";
import { rememberedCopy } from "../kit/remembered.ts";
import { type AuditionsSlice, auditionsSlice } from "./cast/auditions.ts";
import { type CastingSlice, castingSlice } from "./cast/casting.ts";
import { castToSave, type LibrarySlice, librarySlice } from "./cast/library.ts";
import { createStore } from "./create-store.ts";
import { holdSends, sendToFilm } from "./send-to-film.ts";

export type { Audition } from "./cast/auditions.ts";
export type { Actor } from "./cast/library.ts";

/** The user's actors, who of them plays what in the open film, and its auditions. */
export interface CastStore extends LibrarySlice, CastingSlice, AuditionsSlice {}

export const useCastStore = createStore<CastStore>((...store) => ({
  ...librarySlice(...store),
  ...castingSlice(...store),
  ...auditionsSlice(...store),
}));

/** For a start that can't read the library on disk. */
const copyOfLibrary = rememberedCopy<ActorRecord<string | Date>[]>("cast-store-v2", []);
let isLibraryRead = false;

useCastStore.subscribe(({ actors }, earlier) => {
  if (isLibraryRead && actors !== earlier.actors) copyOfLibrary.write(actors);
});

/** Writes the library and the open film's casting to disk at once. */
export function saveCastNow(): void {
  sendToFilm("actorSaveCast", () => castToSave(useCastStore.getState()));
}

/** A save brings the window's own copy of each actor, which may be older than the library's: none goes before that
 *  was read. */
const releaseCast = holdSends("actorSaveCast");

/** Reads the library on disk into the store. What was to be saved meanwhile goes to disk then; that holds for a
 *  library that can't be read as well, for the main process sets a damaged one aside. */
export async function loadActorLibrary(): Promise<void> {
  const answer = await bridge()
    ?.actorsLoadGlobal()
    .catch(() => null);
  const actors = answer?.success ? answer.actors : copyOfLibrary.read();
  isLibraryRead = true;
  useCastStore.getState().addMissingActors(dropPlaceholderActors(actors));
  releaseCast();
}
