import fs from "node:fs";
import path from "node:path";
import type { ActorRecord } from "../../common/cast.ts";
import { messageOf } from "../../common/result.ts";
import { readPlainFile } from "../../desktop/replace-file.ts";
import type { Folders } from "../studio.ts";
import { isDamaged } from "./current-document.ts";
import { withCurrentPaths } from "./current-path.ts";
import { plannedChange, writeChange } from "./document-change.ts";
import { readJsonSafe } from "./json-file.ts";
import { mediaElsewhere, placeInFilm } from "./media-elsewhere.ts";
import { copyOne } from "./pictures-from-disk.ts";

/** The actors belong to the user: one library, beside the films, serves them all. Nothing is kept in memory.
 *  Every change reads, changes and writes the file in one step, so that no other change gets in between. */

/** Throws when the library is there but cannot be read. */
export function readActorLibrary(folders: Folders): ActorRecord[] {
  const actors: ActorRecord[] = JSON.parse(readPlainFile(libraryFile(folders)) ?? "[]");
  return withCurrentPaths(folders, null, withoutDeletedActors(folders, actors));
}

/** For what the main process itself adds to actors. Gives the changed list. Throws, and leaves the library as it
 *  is, when that cannot be read. */
export function changeActorLibrary(
  folders: Folders,
  change: (actors: ActorRecord[]) => ActorRecord[],
): ActorRecord[] {
  const actors = change(readActorLibrary(folders));
  if (actors.length) write(libraryFile(folders), actors);
  return actors;
}

/** Takes over the window's list. An actor that it lacks was deleted only if `deleted` names it: a window that could
 *  not read the library, or has not heard of a new actor yet, lacks others as well. Without `deleted` the list is
 *  the whole library. Answers it as it was and as it is. */
export function saveActorLibrary(
  folders: Folders,
  actors: ActorRecord<string | Date>[],
  deleted?: string[],
): { before: ActorRecord[]; library: ActorRecord<string | Date>[] } {
  const before = isDamaged(libraryFile(folders)) ? [] : readActorLibrary(folders);
  // A window that lost its memory sends an empty list too. Only the last actor can be deleted by one.
  const isWhole = actors.length > 0 || before.length === 1;
  deleted ??= isWhole ? before.map(({ id }) => id) : [];
  const present = new Set(actors.map(({ id }) => id));
  const gone = new Set([...deletedActorIds(folders), ...deleted].filter((id) => !present.has(id)));
  write(deletedActorsFile(folders), [...gone]);
  const others = before.filter(({ id }) => !present.has(id) && !gone.has(id));
  const library = [...actors, ...others];
  if (library.length) write(libraryFile(folders), library);
  void bringHome(folders, library);
  return { before, library };
}

/** Who came with a film from another disk has a face also when that is gone. */
async function bringHome(folders: Folders, actors: ActorRecord<string | Date>[]): Promise<void> {
  try {
    for (const [file, place] of mediaElsewhere(folders, folders.actors, actors)) {
      await copyOne(file, path.join(folders.actors, placeInFilm(place)));
    }
  } catch (error) {
    console.warn("[actors] Not all pictures came from the other disk:", messageOf(error));
  }
}

/** Older copies of the cast (a film's own, a snapshot's, a backup's) still hold actors that were deleted since.
 *  Whoever reads such a copy passes it through here. */
export function withoutDeletedActors<Actor extends { id: string }>(
  folders: Folders,
  actors: Actor[],
): Actor[] {
  const deleted = new Set(deletedActorIds(folders));
  return actors.filter(({ id }) => !deleted.has(id));
}

/** Brings the library over from where it was kept in earlier years. The old file stays. */
export function moveInOldActorLibrary(folders: Folders): void {
  const old = path.join(
    folders.home,
    "Library/Application Support/quillo-kestrane/actors/global-actors.json",
  );
  if (fs.existsSync(libraryFile(folders)) || !fs.existsSync(old)) return;
  console.log("[ipc] Migrating global actors from legacy path to Documents/Quillo Kestrane/actors/");
  const actors: ActorRecord[] = JSON.parse(fs.readFileSync(old, "utf8"));
  write(libraryFile(folders), actors);
  console.log(`[ipc] Migration complete — ${actors.length} actors moved to new location`);
}

export function libraryFile(folders: Folders): string {
  return path.join(folders.actors, "global-actors.json");
}

function deletedActorsFile(folders: Folders): string {
  return path.join(folders.actors, "deleted-actors.json");
}

function deletedActorIds(folders: Folders): string[] {
  return readJsonSafe<string[]>(deletedActorsFile(folders), []);
}

/** A damaged file is set aside, not overwritten. */
function write(file: string, value: unknown): void {
  writeChange(plannedChange(file, value));
}
