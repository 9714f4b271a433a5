import fs from "node:fs";
import path from "node:path";
import { sceneNumberOf } from "../../common/continuity.ts";
import { newId } from "../../common/identifiers.ts";
import type { LateArrival } from "../../common/late-arrival.ts";
import type { Order } from "../../common/orders.ts";
import { messageOf } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { severalAtOnce } from "../media/several-at-once.ts";
import { noteInOrder } from "../order-in-work.ts";
import { getAccessToken } from "../services/access-token.ts";
import { isClaimed, LateOrderError } from "../services/claim-order.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import {
  isOfPictures,
  noteOrder,
  type OpenOrder,
  type OpenPictures,
  openOrdersIn,
  strikeOut,
  takeUpSlips,
} from "../services/open-orders.ts";
import { claimPictures } from "../stills/order-pictures.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { openMediaRoot } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { fetchLateClip, isOfAuditions } from "./late-clips.ts";
import { adoptOrder, allOrders, endWithLastJob, orderWithId, workFor } from "./ledger.ts";

/** Brings home what was ordered and has not arrived, because the studio ended or lost sight of it: all that the ledger
 *  knows of, and what the open film's folders tell. Nobody waits for this, and nothing here costs anything. */
export async function takeUpOrders(studio: Studio, mediaRoot = openMediaRoot(studio)): Promise<void> {
  const film = studio.project.path;
  const { actors, films } = studio.folders;
  const roots = [mediaRoot, actors, path.join(films, "renders")];
  if (film) roots.push(path.join(film, "takes"), path.join(film, "production"));
  const late = allOrders(studio).filter(({ isLate, answer }) => isLate && !answer);
  const folders = new Set([...late.flatMap((order) => order.folders), ...roots.flatMap(foldersFrom)]);
  for (const folder of folders) takeUpSlips(folder);
  const jobs = [...folders]
    .flatMap((folder) => openOrdersIn(folder).map((job) => ({ folder, job })))
    .toSorted((one, other) => other.job.orderedAt.localeCompare(one.job.orderedAt));
  for (const order of late) void endWithLastJob(studio, order);
  // A film may come from anybody and name thousands. Each is asked about every second, under this user's account.
  await severalAtOnce(10, jobs, ({ folder, job }) => takeUpJob(studio, film, folder, job));
}

async function takeUpJob(
  studio: Studio,
  film: string | null,
  folder: string,
  { jobId }: OpenOrder,
): Promise<void> {
  // It may have come, or found somebody who waits for it, before its turn.
  const job = openOrdersIn(folder).find((one) => one.jobId === jobId);
  if (!job || isClaimed(folder, job)) return;
  const known = orderWithId(studio, job.orderId);
  // That of a film which was copied is another one.
  const order = known?.folders.includes(folder) ? known : adoptedOrder(studio, film, folder, job);
  if (!order) return fetchLate(studio, film, folder, job);
  // Whoever works for it may ask again.
  if (!order.isLate && !order.answer) return;
  await workFor(studio, order, () => fetchLate(studio, film, folder, job));
  await endWithLastJob(studio, order);
}

/** A tape that an older studio has ordered, or another computer. */
function adoptedOrder(
  studio: Studio,
  film: string | null,
  folder: string,
  job: OpenOrder,
): Order | undefined {
  const scene = path.basename(folder);
  const sceneNumber = sceneNumberOf(scene);
  if (isOfPictures(job) || !isOfAuditions(folder) || sceneNumber === null) return undefined;
  const id = newId("order");
  noteOrder(folder, { ...job, orderId: id });
  return adoptOrder(studio, {
    ...{ id, kind: "audition", place: scene, about: { sceneNumber, roleAssignments: [] } },
    ...{ film, orderedAt: job.orderedAt, folders: [folder], files: [] },
  });
}

async function fetchLate(studio: Studio, film: string | null, folder: string, job: OpenOrder): Promise<void> {
  const tell = (arrival: LateArrival) => {
    const event = { ...arrival, projectPath: film, sceneNumber: sceneOf(arrival.file) };
    broadcastToWindows(studio, "orders:late-arrival", event);
  };
  try {
    if (isOfPictures(job)) await fetchLatePictures(studio, folder, job, tell);
    else {
      const arrival = await fetchLateClip(studio, film, folder, job);
      if (arrival) tell(arrival);
    }
  } catch (error) {
    console.warn(`[orders] ${job.jobId}: ${messageOf(error)}`);
    if (!(error instanceof LateOrderError)) noteInOrder({ setback: messageOf(error) });
    else if (studio.clock.now() - Date.parse(job.orderedAt) > sevenDays) {
      strikeOut(folder, job, "nobody has known of it for seven days");
    }
  }
}

const sevenDays = 7 * 24 * 60 * 60_000;

function foldersFrom(folder: string): string[] {
  const below = entriesOf(folder).filter((entry) => entry.isDirectory());
  return [folder, ...below.flatMap(({ name }) => foldersFrom(path.join(folder, name)))];
}

/** The scene in whose folder a file lies. */
function sceneOf(file: string): number | undefined {
  const folders = file.split(path.sep);
  return folders.map(sceneNumberOf).findLast((number) => number !== null) ?? undefined;
}

async function fetchLatePictures(
  studio: Studio,
  folder: string,
  order: OpenPictures,
  tell: (arrival: LateArrival) => void,
): Promise<void> {
  const onKept = (file: string) => {
    // It serves the tape alone.
    if (!isOfAuditions(folder)) tell({ what: "picture", file, slot: order.slot });
  };
  const files = order.pictures.map((name) => path.join(folder, name));
  if (files.every((file) => fs.existsSync(file))) {
    strikeOut(folder, order, "all of it is there");
    files.forEach(onKept);
  } else if (getAccessToken(studio)) {
    console.log(`[orders] Asking about ${order.endpoint} ${order.jobId} of ${order.orderedAt}`);
    await claimPictures(connectModelHost(studio), folder, order, { tag: "late", isLate: true, onKept });
  }
}
