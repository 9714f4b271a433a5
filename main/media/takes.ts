import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { noteInOrder } from "../order-in-work.ts";
import { joinClips } from "./join.ts";
import { isOnDisk } from "./media-files.ts";

/** A new take's file in the folder of its scene: `scene-4/scene4_take_1767225600000.mp4`. */
export function newTakeFile(sceneFolder: string, now: number): string {
  return path.join(sceneFolder, `${takeNameIn(sceneFolder)}${uniqueTime(now)}.mp4`);
}

/** What the names of takes begin with. */
export function takeNameIn(sceneFolder: string): string {
  return `${path.basename(sceneFolder).replace("scene-", "scene")}_take_`;
}

/** Makes one take of the clips of a scene. They stay where they are. */
export async function joinIntoTake(clips: string[], sceneFolder: string, now: number): Promise<string> {
  const take = newTakeFile(sceneFolder, now);
  noteInOrder({ whole: take });
  await joinClips(clips, take);
  return take;
}

/** Clips of a render that has yet to become a take, and the copies of them that it leaves when it is cut off. */
export function isWorkFile(name: string): boolean {
  return /^kling_(multi|longform)_\d+(_norm)?\.mp4$/.test(name);
}

/** Makes one take of the clips that a cut-off render left, which go on from each other. It has the time of the last one:
 *  whoever does it again gets the same. Takes stay as they are, and so do clips that can't be joined. */
export async function joinClipsOfRender(videos: string[]): Promise<string[]> {
  const clips = videos.filter((file) => isWorkFile(path.basename(file)));
  const last = clips.at(-1);
  if (!last) return videos;
  try {
    const folder = path.dirname(last);
    const take = path.join(folder, path.basename(last).replace(/^kling_[a-z]+_/, takeNameIn(folder)));
    if (!isOnDisk(take)) await joinClips(clips, take);
    return [take, ...videos.filter((file) => !clips.includes(file))];
  } catch (error) {
    console.warn("[takes] The clips of a render stay as they are:", error);
    return videos;
  }
}
