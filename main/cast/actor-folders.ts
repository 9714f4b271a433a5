import fs from "node:fs";
import path from "node:path";
import { pathSegment } from "../../common/path-segments.ts";
import type { Folders } from "../studio.ts";

/** Where an actor's voice is heard from. Made when it is missing, like the other. */
export function actorVoiceFolder({ actors }: Folders, actorId: string): string {
  return made(path.join(actors, folderName(actorId), "voice"));
}

export function actorImagesFolder({ actors }: Folders, actorId: string): string {
  return made(path.join(actors, folderName(actorId), "images"));
}

function folderName(actorId: string): string {
  return pathSegment(`actor_${actorId}`);
}

function made(folder: string): string {
  fs.mkdirSync(folder, { recursive: true });
  return folder;
}
