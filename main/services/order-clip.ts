import path from "node:path";
import { uniqueTime } from "../../common/identifiers.ts";
import { copyWhole, deleteTempFiles } from "../media/media-files.ts";
import type { Clock } from "../studio.ts";
import { claimOrder, makeRoom } from "./claim-order.ts";
import { noteOrder, type OpenClip, strikeOut } from "./open-orders.ts";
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
  const order: Omit<OpenClip, "jobId" | "orderedAt"> = {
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
  order: OpenClip,
  {
    name = order.name,
    onWaiting,
    onFilmed,
  }: Pick<ClipOrder, "onFilmed"> & { name?: string; onWaiting?: () => void } = {},
): Promise<{ clip: Clip; videoPath: string }> {
  const isVerdict = (error: unknown) => error instanceof CorruptClipError || service.isVerdict(error);
  return claimOrder(folder, order, { what: "clip", isVerdict }, async () => {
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
  });
}
