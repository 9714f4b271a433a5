import fs from "node:fs";
import path from "node:path";
import { sceneKey } from "../../../common/continuity.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import { pathSegment } from "../../../common/path-segments.ts";
import { grabNearestFrame } from "../../media/frames.ts";
import { getVideoDuration } from "../../media/measure.ts";
import type { Studio } from "../../studio.ts";
import { projectMediaFolder } from "../media-folder.ts";

/** Three frames of a good take, by which later renders find its look. */
export async function lookFrames(
  studio: Studio,
  videoPath: string,
  sceneNumber: number,
  { label = "ref", outputDir }: { label?: string; outputDir?: string },
): Promise<{ framePaths: string[]; wide: string; mid: string; closeup: string }> {
  let folder = outputDir ?? "";
  if (path.isAbsolute(folder)) fs.mkdirSync(folder, { recursive: true });
  else folder = projectMediaFolder(studio, "Takes", sceneKey(sceneNumber), "refs");

  const duration = await getVideoDuration(videoPath);
  const grab = async (shot: string, part: number) => {
    const name = `scene${sceneNumber}_${label}_${shot}_${uniqueTime(studio.clock.now())}.jpg`;
    const frame = path.join(folder, pathSegment(name));
    await grabNearestFrame(videoPath, duration * part, frame);
    return frame;
  };
  const wide = await grab("wide", 0.25);
  const mid = await grab("mid", 0.5);
  const closeup = await grab("closeup", 0.75);
  return { framePaths: [wide, mid, closeup], wide, mid, closeup };
}

/** Beginning, middle and end of the take that the next one is to be based on. */
export async function takeFrames(
  film: string,
  takePath: string,
  takeId: string,
  sceneNumber: number,
): Promise<string[]> {
  const duration = await getVideoDuration(takePath);
  const folder = path.join(film, "production", "reference-takes", sceneKey(sceneNumber));
  fs.mkdirSync(folder, { recursive: true });
  const frames: string[] = [];
  for (const seconds of [0, duration / 2, Math.max(0, duration - 0.5)]) {
    const frame = path.join(folder, pathSegment(`ref-${takeId}-frame-${frames.length}.jpg`));
    await grabNearestFrame(takePath, seconds, frame);
    frames.push(frame);
  }
  return frames;
}
