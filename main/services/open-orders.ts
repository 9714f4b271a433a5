import fs from "node:fs";
import path from "node:path";
import type { PictureSlot } from "../../common/direct/picture-slot.ts";
import { randomTail } from "../../common/identifiers.ts";
import { isPathSegment } from "../../common/path-segments.ts";
import { messageOf } from "../../common/result.ts";
import type { TakeMetadata } from "../../common/takes.ts";
import { readPlainFile, replaceFile } from "../../desktop/replace-file.ts";
import { deleteTempFiles } from "../media/media-files.ts";
import { orderInWork } from "../order-in-work.ts";

/** What is paid for and has not arrived. Each order is written down in the folder where its clip or its pictures are to
 *  lie, so it travels with the film's media and outlives the studio. Nothing in it is secret. */
export type OpenOrder = OpenClip | OpenPictures;

interface Order {
  /** The model, as its service calls it. */
  endpoint: string;
  /** The job's number there. */
  jobId: string;
  orderedAt: string;
  /** What a film-maker pressed for, and this job is a part of. */
  orderId?: string;
}

export interface OpenClip extends Order {
  /** What the clip's file name begins with. */
  name: string;
  /** The clip's file, from the moment it is fetched. */
  clip?: string;
  /** The sound that belongs under the clip, in a file of the order's own, and the second of it at which the clip begins. */
  speech?: string;
  /** Of a take: what its record is to say of how it was ordered. */
  ordered?: Partial<TakeMetadata>;
  speechFrom?: number;
}

export interface OpenPictures extends Order {
  /** Their files, one for each that was ordered. */
  pictures: string[];
  /** Of the film's frame, where they are fitted into it. */
  aspect?: string;
  /** The place of a scene that waits for the picture, as older studios wrote it down. */
  slot?: PictureSlot;
  /** What is kept beside the picture about its making. */
  note?: object;
}

const fileName = "orders.json";

export function openOrdersIn(folder: string): OpenOrder[] {
  let orders: unknown;
  try {
    orders = JSON.parse(readPlainFile(path.join(folder, fileName)) ?? "[]");
  } catch {
    return [];
  }
  return Array.isArray(orders) ? orders.map(Object).filter(isOrder) : [];
}

/** A film may come from somebody else, and what is named here is written to and deleted. */
function isOrder(order: OpenOrder): boolean {
  if (!order.endpoint || !order.jobId) return false;
  if (isOfPictures(order)) {
    const { pictures } = order;
    return Array.isArray(pictures) && pictures.length > 0 && pictures.every(isPictureName);
  }
  const { name, clip = "clip", speech = "speech" } = order;
  return [name, clip, speech].every(isPathSegment);
}

function isPictureName(name: unknown): boolean {
  return isPathSegment(name) && /\.(jpe?g|png)$/i.test(name);
}

export function isOfPictures(order: OpenOrder): order is OpenPictures {
  return "pictures" in order;
}

/** Gives an order and writes it down with its number. A studio that dies in the moment when that arrives has it all the
 *  same: a file is open for it since before, and takes it by a single write. */
export async function placeJob<Order extends OpenOrder>(
  folder: string,
  order: Omit<Order, "jobId">,
  place: () => Promise<string>,
): Promise<Order> {
  const name = `${slipBegins}${randomTail()}`;
  const slip = path.join(folder, name);
  slips.add(name);
  const file = fs.openSync(slip, "wx", 0o600);
  let jobId: string | undefined;
  try {
    fs.writeSync(file, `${JSON.stringify(withItsOrder(order))}\n`);
    jobId = await place();
    fs.writeSync(file, jobId);
    const placed = { ...order, jobId } as Order;
    noteOrder(folder, placed);
    return placed;
  } finally {
    fs.closeSync(file);
    // On a disk that took nothing more it is all there is.
    if (!jobId || openOrdersIn(folder).some((one) => one.jobId === jobId)) fs.rmSync(slip, { force: true });
    slips.delete(name);
  }
}

/** Those of this process. */
const slips = new Set<string>();
const slipBegins = ".order-";

/** Writes down what a studio could not any more. */
export function takeUpSlips(folder: string): void {
  const names = fs.existsSync(folder) ? fs.readdirSync(folder) : [];
  for (const name of names) {
    if (!name.startsWith(slipBegins) || slips.has(name)) continue;
    const slip = path.join(folder, name);
    try {
      const [order = "", jobId] = (readPlainFile(slip) ?? "").split("\n");
      if (jobId) noteOrder(folder, { ...JSON.parse(order), jobId });
    } catch {
      // Of somebody who never was told a number.
    }
    fs.rmSync(slip, { force: true });
  }
}

/** Writes an order down, or what is new about it. */
export function noteOrder(folder: string, order: OpenOrder): void {
  try {
    write(folder, [...others(folder, order), withItsOrder(order)]);
  } catch (error) {
    // What was ordered is waited for all the same.
    console.error(`[orders] ${order.jobId} could not be written down: ${messageOf(error)}`);
  }
}

/** With what is known of whoever pressed for it. */
function withItsOrder<Order extends object>(order: Order): Order {
  const { id, ordered } = orderInWork.getStore() ?? {};
  return { ...(id && { orderId: id }), ...(ordered && { ordered }), ...order };
}

/** Ends an order, and says in the log why. */
export function strikeOut(folder: string, order: OpenOrder, why: string): void {
  console.log(`[orders] ${order.endpoint} ${order.jobId} is closed: ${why}`);
  try {
    write(folder, others(folder, order));
    if (!isOfPictures(order) && order.speech) deleteTempFiles([path.join(folder, order.speech)]);
  } catch (error) {
    console.error(`[orders] ${order.jobId} could not be struck out: ${messageOf(error)}`);
  }
}

function others(folder: string, { jobId }: OpenOrder): OpenOrder[] {
  return openOrdersIn(folder).filter((order) => order.jobId !== jobId);
}

function write(folder: string, orders: OpenOrder[]): void {
  const file = path.join(folder, fileName);
  if (orders.length > 0) replaceFile(file, JSON.stringify(orders, null, 2));
  else fs.rmSync(file, { force: true });
}
