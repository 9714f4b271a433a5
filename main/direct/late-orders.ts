import fs from "node:fs";
import path from "node:path";
import { sceneNumberOf } from "../../common/continuity.ts";
import type { LateArrival } from "../../common/late-arrival.ts";
import { messageOf } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { getAccessToken } from "../services/access-token.ts";
import { isClaimed, LateOrderError } from "../services/claim-order.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { isOfPictures, type OpenPictures, openOrdersIn, strikeOut } from "../services/open-orders.ts";
import { claimPictures } from "../stills/order-pictures.ts";
import { entriesOf } from "../storage/folder-entries.ts";
import { openMediaRoot } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { fetchLateClip } from "./late-clips.ts";

/** Brings home what was ordered for a film and has not arrived, because the studio ended or lost sight of it. Nobody
 *  waits for this, and nothing here costs anything. */
export async function fetchLateOrders(studio: Studio, mediaRoot = openMediaRoot(studio)): Promise<void> {
  const film = studio.project.path;
  const { actors, films } = studio.folders;
  const roots = [mediaRoot, actors, path.join(films, "renders")];
  if (film) roots.push(path.join(film, "takes"), path.join(film, "production"));
  const late = roots.flatMap(foldersFrom).flatMap((folder) =>
    openOrdersIn(folder)
      .filter((order) => !isClaimed(folder, order))
      .map((order) => ({ folder, order })),
  );
  const tell = (arrival: LateArrival) => {
    const event = { ...arrival, projectPath: film, sceneNumber: sceneOf(arrival.file) };
    broadcastToWindows(studio, "orders:late-arrival", event);
  };
  await Promise.all(
    late.map(async ({ folder, order }) => {
      try {
        if (isOfPictures(order)) await fetchLatePictures(studio, folder, order, tell);
        else {
          const arrival = await fetchLateClip(studio, film, folder, order);
          if (arrival) tell(arrival);
        }
      } catch (error) {
        console.warn(`[orders] ${order.jobId}: ${messageOf(error)}`);
        const age = studio.clock.now() - Date.parse(order.orderedAt);
        if (error instanceof LateOrderError && age > sevenDays) {
          strikeOut(folder, order, "nobody has known of it for seven days");
        }
      }
    }),
  );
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
    // An audition's still serves its tape alone.
    if (!folder.split(path.sep).includes("Auditions")) tell({ what: "picture", file, slot: order.slot });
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
