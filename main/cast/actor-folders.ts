import fs from "node:fs";
import path from "node:path";
import { pathSegment } from "../../common/path-segments.ts";
import type { Folders } from "../studio.ts";

/** Where an actor's files lie. Each folder is made when it is missing. */

/** Where an actor's voice is heard from. */
export function actorVoiceFolder({ actors }: Folders, actorId: string): string {
  return made(path.join(actors, folderName(actorId), "voice"));
}

export function actorImagesFolder({ actors }: Folders, actorId: string): string {
  return made(path.join(actors, folderName(actorId), "images"));
}

/** Holds an actor's own recording, and all that belongs to a real person. */
export function actorFolder({ actors }: Folders, actorId: string): string {
  return made(path.join(actors, pathSegment(actorId)));
}

function folderName(actorId: string): string {
  return pathSegment(`actor_${actorId}`);
}

function made(folder: string): string {
  fs.mkdirSync(folder, { recursive: true });
  return folder;
}
