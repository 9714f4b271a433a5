import fs from "node:fs";
import path from "node:path";
import type { FoundFile } from "../../bridge/contracts/project.ts";
import { sceneNumberOf } from "../../common/continuity.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { getVideoDuration } from "../media/measure.ts";
import { isOnDisk } from "../media/media-files.ts";
import { severalAtOnce } from "../media/several-at-once.ts";
import { isWorkFile, joinClipsOfRender } from "../media/takes.ts";
import type { Studio } from "../studio.ts";
import { filmPart } from "./film-part.ts";
import { entriesOf } from "./folder-entries.ts";
import { projectFiles } from "./project-files.ts";

/** Makes the list of takes anew from the videos in a film's media folder, so that no render is lost whose take was
 *  never written down. Renders whose last step never ran are finished on the way. */
export async function scanTakes(
  studio: Studio,
  mediaRoot: string,
  isFilmedIn: IsFilmedIn,
): Promise<TakeRecord[]> {
  const files: TakeFile[] = [];
  for (const { name } of entriesOf(path.join(mediaRoot, "Takes"))) {
    const sceneNumber = sceneNumberOf(name);
    if (sceneNumber === null) continue;
    files.push(...(await takeFiles(path.join(mediaRoot, "Takes", name), sceneNumber, isFilmedIn)));
  }
  const durations = await measureNewFiles(studio, files);
  return files
    .map((file) => takeRecord(file, durations.get(file.path) ?? 0))
    .sort((a, b) => a.sceneNumber - b.sceneNumber || a.takeNumber - b.takeNumber);
}

/** Whether the clips in a folder may still become a take of their own accord. */
export type IsFilmedIn = (folder: string) => boolean;

/** Restyled clips were paid for too. Nobody may have waited for one any more when it came. */
export function unknownRestyles(studio: Studio, film: string, mediaRoot: string): Promise<FoundFile[]> {
  const folder = path.join(mediaRoot, "Takes", "restyle");
  const known = filmPart(studio, film, "cut")?.videos.map(({ filePath }) => path.basename(filePath)) ?? [];
  const found = entriesOf(folder).filter(
    ({ name }) => /^restyle_\d+\.mp4$/.test(name) && !known.includes(name),
  );
  return measured(found.map(({ name }) => path.join(folder, name)));
}

/** The same for music and sounds. What the cut knew and no longer names was removed from it. */
export function unknownSounds(studio: Studio, film: string, mediaRoot: string): Promise<FoundFile[]> {
  const { musicTakes = [], sfxTakes = [] } = filmPart(studio, film, "cut") ?? {};
  const known = [...musicTakes, ...sfxTakes].map(({ audioPath }) => path.basename(audioPath ?? ""));
  const written = fs.statSync(path.join(film, projectFiles.cut), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const found = ["Music", "SFX"].flatMap((name) => {
    const folder = path.join(mediaRoot, name);
    return entriesOf(folder)
      .filter(({ name }) => /_\d{13}\.mp3$/.test(name) && !known.includes(name))
      .map(({ name }) => path.join(folder, name));
  });
  return measured(found.filter((file) => fs.statSync(file).mtimeMs > written));
}

async function measured(files: string[]): Promise<FoundFile[]> {
  const found: FoundFile[] = [];
  await severalAtOnce(8, files.filter(isOnDisk), async (filePath) => {
    found.push({ filePath, duration: await getVideoDuration(filePath) });
  });
  return found.sort((one, other) => one.filePath.localeCompare(other.filePath));
}

interface TakeFile {
  path: string;
  sceneNumber: number;
  /** Its position among the scene's takes, from 1. */
  takeNumber: number;
  /** Milliseconds since 1970. */
  madeAt: number;
}

async function takeFiles(folder: string, sceneNumber: number, isFilmedIn: IsFilmedIn): Promise<TakeFile[]> {
  const isRendering = isFilmedIn(folder);
  const videos = entriesOf(folder)
    .map(({ name }) => name)
    .filter((name) => /\.mp4$/i.test(name))
    .sort();
  const takes = videos.filter((name) => (isRendering ? isFinishedTake(name) : !isWorkFile(name)));
  if (!isRendering) {
    const finished = await finishRender(folder, videos, takes);
    if (finished) takes.push(finished);
  }
  return takes.sort().flatMap((name, index) => {
    const file = path.join(folder, name);
    try {
      const changedAt = Math.floor(fs.statSync(file).mtimeMs);
      if (!isOnDisk(file)) throw new Error("It is no video.");
      return { path: file, sceneNumber, takeNumber: index + 1, madeAt: timeIn(name) || changedAt };
    } catch (error) {
      console.warn(`[takes] Skipping unreadable take file ${file}:`, error);
      return [];
    }
  });
}

/** Clips that are newer than every take belong to a render that was cut off before it became one. */
async function finishRender(folder: string, videos: string[], takes: string[]): Promise<string | undefined> {
  const newestTake = Math.max(0, ...takes.map(timeIn));
  const left = videos
    .filter((name) => /^kling_[a-z]+_\d+\.mp4$/.test(name) && timeIn(name) > newestTake)
    .map((name) => path.join(folder, name))
    .filter(isOnDisk);
  const whole = left.filter((file) => /longform_\d+\.mp4$/.test(file)).slice(-1);
  const [finished] = (await joinClipsOfRender(whole.length > 0 ? whole : left)).slice(-1);
  return finished && path.basename(finished);
}

/** Takes that are written down know their length. The others are measured, eight at a time. */
async function measureNewFiles(studio: Studio, files: TakeFile[]): Promise<Map<string, number>> {
  const film = studio.project.path;
  const stored = film ? filmPart(studio, film, "takes") : [];
  const durations = new Map(stored.map(({ metadata }) => [metadata?.filePath, metadata?.duration]));
  const unmeasured = files.filter((file) => !durations.get(file.path));
  await severalAtOnce(8, unmeasured, async (file) =>
    durations.set(file.path, await getVideoDuration(file.path)),
  );
  return durations;
}

function takeRecord(
  { path: filePath, sceneNumber, takeNumber, madeAt }: TakeFile,
  duration: number,
): TakeRecord {
  const isPickupShot = sceneNumber === 0 || sceneNumber === -2;
  const about = { sceneNumber, segmentNumber: 1, takeNumber, createdAt: new Date(madeAt).toISOString() };
  return {
    id: `take_${madeAt}_disk`,
    ...about,
    metadata: {
      ...about,
      sceneHeading: isPickupShot ? "PICKUP SHOT" : `Scene ${sceneNumber}`,
      duration,
      rating: "unrated",
      filePath,
      isPickupShot,
    },
  };
}

function isFinishedTake(name: string): boolean {
  return /_take_\d+\.mp4$/.test(name);
}

/** The time that a file's name ends in; 0 when it ends in none. */
function timeIn(name: string): number {
  const time = Number(/(\d{10,})\.mp4$/.exec(name)?.[1] ?? 0);
  return time <= 8.64e15 ? time : 0;
}
