import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { concatenateVideoFiles } from "./join.ts";

/** A new take's file in the folder of its scene: `scene-4/scene4_take_1767225600000.mp4`. */
export function newTakeFile(sceneFolder: string, now: number): string {
  return path.join(sceneFolder, `${takeNameIn(sceneFolder)}${uniqueTime(now)}.mp4`);
}

/** What the names of takes begin with. */
export function takeNameIn(sceneFolder: string): string {
  return `${path.basename(sceneFolder).replace("scene-", "scene")}_take_`;
}

/** Makes one take of the clips that a render left which did not come to its end. They are not encoded again. */
export async function joinIntoTake(clips: string[], sceneFolder: string, now: number): Promise<string> {
  const take = newTakeFile(sceneFolder, now);
  await concatenateVideoFiles(clips, take);
  return take;
}
