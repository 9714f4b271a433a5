import fs from "node:fs";
import path from "node:path";
import type { AuditionRequest } from "../../../bridge/contracts/cast.ts";
import type { ActorAuditionRecord } from "../../../common/cast.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import { messageOf } from "../../../common/result.ts";
import { auditionFolderName, auditionSlug } from "../../../common/slugs.ts";
import { copyWhole } from "../../media/media-files.ts";
import { changeActorLibrary } from "../../storage/actor-library.ts";
import type { Folders, Studio } from "../../studio.ts";

type Update = { actorId: string; record: ActorAuditionRecord };

/** Gives every actor a copy of the tape that outlives the film. One who can't have it is left out. */
export async function copyToActors(
  { folders, clock }: Studio,
  videoPath: string,
  { actors, sceneHeading }: AuditionRequest,
  projectName: string,
): Promise<Update[]> {
  const time = uniqueTime(clock.now());
  const updates: Update[] = [];
  for (const { actorId, actorName, characterName } of actors) {
    if (!actorId) continue;
    const folder = path.join(folders.films, auditionFolderName(actorName), "auditions");
    const copy = path.join(folder, `${auditionSlug(sceneHeading)}_${time}.mp4`);
    try {
      fs.mkdirSync(folder, { recursive: true });
      await copyWhole(videoPath, copy);
    } catch (error) {
      console.warn(`[pipeline] Could not save audition for ${actorName}:`, messageOf(error));
      continue;
    }
    console.log(`[pipeline] Saved audition for ${actorName} → ${copy}`);
    const record = {
      id: `aaud-${time}-${actorId}`,
      ...{ videoPath: copy, sceneHeading, projectName, characterName },
      timestamp: new Date(time).toISOString(),
    };
    updates.push({ actorId, record });
  }
  return updates;
}

export function noteInLibrary(folders: Folders, updates: Update[]): void {
  if (updates.length === 0) return;
  try {
    changeActorLibrary(folders, (actors) =>
      actors.map((actor) => {
        const records = updates.filter(({ actorId }) => actorId === actor.id).map(({ record }) => record);
        if (records.length === 0) return actor;
        return { ...actor, actorAuditions: [...(actor.actorAuditions ?? []), ...records] };
      }),
    );
    console.log(`[pipeline] Updated global-actors.json with ${updates.length} audition record(s)`);
  } catch (error) {
    console.warn("[pipeline] Could not update global-actors.json:", messageOf(error));
  }
}
