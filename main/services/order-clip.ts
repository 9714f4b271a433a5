import fs from "node:fs";
import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { messageOf } from "../../common/result.ts";
import { asSentence } from "../../common/words.ts";
import { DownloadError } from "../media/download.ts";
import { copyWhole, deleteTempFiles, diskTrouble } from "../media/media-files.ts";
import type { Clock } from "../studio.ts";
import { noteOrder, type OpenOrder, strikeOut } from "./open-orders.ts";
import { assertPlayable, CorruptClipError } from "./video-render.ts";

/** A service that films. What it tells of a finished clip is its own affair. */
export interface ClipService<Clip> {
  /** Begins the lines of the log. */
  tag: string;
  /** The model, as the service calls it. */
  endpoint: string;
  /** Waits until the job has ended, and hears of `onWaiting` how it goes on. */
  outcome(jobId: string, onWaiting?: () => void): Promise<Clip>;
  /** Whether this failure means that nothing will come of the order any more. */
  isVerdict(error: unknown): boolean;
  /** Brings the clip home, whole or not at all. */
  fetch(clip: Clip, file: string): Promise<unknown>;
}

/** A clip is paid for and out of reach. It will come by itself, so nobody answers this with another order. */
export class LateClipError extends Error {}

/** Whoever explains failed renders would take the words of most causes for a reason to press ACTION again. */
function lateClip(cause: unknown, folder: string): LateClipError {
  console.error(`[orders] A clip is late: ${messageOf(cause)}`);
  const known = cause instanceof DownloadError ? cause.message : diskTrouble(cause, folder);
  const why = asSentence(known ?? "There was no word of the clip for too long");
  return new LateClipError(
    `${why} The clip is paid for and comes by itself later: there is no need to film it again.`,
    { cause },
  );
}

export interface ClipOrder {
  /** Where the clip is to lie, up to the time in its name: `…/scene-4/kling_multi_`. */
  name: string;
  /** Gives the order and answers the job's number. */
  place(): Promise<string>;
  /** The sound that belongs under the clip, and the second of it at which the clip begins. Should the clip come late, it
   *  gets it then. */
  speech?: { file: string; from?: number };
  /** The clip is ready, and only has to be brought home. */
  onFilmed?: () => void;
}

/** Has a clip filmed and brings it home. From the order on it is written down beside its place, so that it arrives
 *  whatever becomes of the studio. Everything that films goes through here. */
export async function orderClip<Clip>(
  clock: Clock,
  service: ClipService<Clip>,
  { name, place, speech, onFilmed }: ClipOrder,
): Promise<{ clip: Clip; videoPath: string; jobId: string }> {
  const folder = path.dirname(name);
  makeRoom(folder);
  const order: Omit<OpenOrder, "jobId" | "orderedAt"> = {
    endpoint: service.endpoint,
    name: path.basename(name),
  };
  if (speech) {
    // The order's own, because whoever films clears up when it fails.
    order.speech = `speech_${uniqueTime(clock.now())}${path.extname(speech.file)}`;
    if (speech.from) order.speechFrom = speech.from;
    await copyWhole(speech.file, path.join(folder, order.speech));
  }
  let jobId: string;
  try {
    jobId = await place();
  } catch (error) {
    if (order.speech) deleteTempFiles([path.join(folder, order.speech)]);
    throw error;
  }
  const open = { ...order, jobId, orderedAt: new Date(clock.now()).toISOString() };
  noteOrder(folder, open);
  return { ...(await claimClip(clock, service, folder, open, { onFilmed })), jobId };
}

/** Waits for a clip that was ordered, whenever that was, and brings it home. */
export async function claimClip<Clip>(
  clock: Clock,
  service: ClipService<Clip>,
  folder: string,
  order: OpenOrder,
  {
    name = order.name,
    onWaiting,
    onFilmed,
  }: Pick<ClipOrder, "onFilmed"> & { name?: string; onWaiting?: () => void } = {},
): Promise<{ clip: Clip; videoPath: string }> {
  const claim = claimOf(folder, order);
  claims.add(claim);
  try {
    const clip = await service.outcome(order.jobId, onWaiting);
    onFilmed?.();
    const fileName = `${name}${uniqueTime(clock.now())}.mp4`;
    const videoPath = path.join(folder, fileName);
    noteOrder(folder, { ...order, clip: fileName });
    const bring = async () => {
      await service.fetch(clip, videoPath);
      await assertPlayable(videoPath, service.tag);
    };
    await bring().catch((error) => {
      // Something on the way may have answered in the clip's place.
      if (error instanceof CorruptClipError) return bring();
      throw error;
    });
    strikeOut(folder, order, `${fileName} has arrived`);
    return { clip, videoPath };
  } catch (error) {
    if (!(error instanceof CorruptClipError || service.isVerdict(error))) throw lateClip(error, folder);
    strikeOut(folder, order, messageOf(error));
    throw error;
  } finally {
    claims.delete(claim);
  }
}

/** Whether this process waits for the clip already. A copy of the film has the same order, and waits for itself. */
export function isClaimed(folder: string, order: OpenOrder): boolean {
  return claims.has(claimOf(folder, order));
}

const claims = new Set<string>();

function claimOf(folder: string, { jobId }: OpenOrder): string {
  return `${folder}\0${jobId}`;
}

/** Before anything is paid for. */
function makeRoom(folder: string): void {
  fs.mkdirSync(folder, { recursive: true });
  const { bavail, bsize, blocks } = fs.statfsSync(folder);
  if (blocks > 0 && bavail * bsize < smallestRoom) {
    throw new Error("The disk is full, so nothing was ordered. Make some room and try again.");
  }
}

const smallestRoom = 100 * 1024 * 1024;
