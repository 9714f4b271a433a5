import fs from "node:fs";
import path from "node:path";
import { sceneNumberOf } from "../../common/continuity.ts";
import type { DirectorPipelineState, DirectorResult } from "../../common/direct/run.ts";
import { renderCost } from "../../common/prices.ts";
import { messageOf } from "../../common/result.ts";
import { broadcastToWindows } from "../handlers.ts";
import { getVideoDuration } from "../media/measure.ts";
import { takeNameIn } from "../media/takes.ts";
import { noteInOrder } from "../order-in-work.ts";
import { getAccessToken } from "../services/access-token.ts";
import { isClaimed } from "../services/claim-job.ts";
import { faceSwapEndpoint, faceSwaps } from "../services/face-swap.ts";
import { createGenAiClient, googleAiKey } from "../services/gemini/client.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { hostedClips } from "../services/model-host/filmed-clip.ts";
import { type OpenClip, strikeOut } from "../services/open-jobs.ts";
import { type ClipService, claimClip } from "../services/order-clip.ts";
import { veoClips } from "../services/veo/film.ts";
import type { Studio } from "../studio.ts";
import { keepTake } from "./finished-takes.ts";

/** One of a scene becomes a take by itself. All others belong to an order. */
export async function fetchLateClip(
  studio: Studio,
  film: string | null,
  folder: string,
  order: OpenClip,
): Promise<void> {
  if (order.clip && fs.existsSync(path.join(folder, order.clip))) {
    noteInOrder({ file: path.join(folder, order.clip) });
    return strikeOut(folder, order, `${order.clip} is there`);
  }
  const service = await serviceOf(studio, order);
  // Somebody may have begun to wait for it meanwhile.
  if (!service || isClaimed(folder, order)) return;
  console.log(`[orders] Asking about ${order.endpoint} ${order.jobId} of ${order.orderedAt}`);
  const sceneNumber = sceneOf(folder);
  const run = sceneNumber === null ? undefined : lateRun(studio, { film, order, sceneNumber });
  try {
    const { videoPath } = await claimClip(studio.clock, service, folder, order, {
      name: run ? takeNameIn(folder) : order.name,
      onWaiting: run?.goesOn,
    });
    run?.succeed(videoPath, await getVideoDuration(videoPath));
  } catch (error) {
    run?.fail(messageOf(error));
    throw error;
  }
}

/** Only these folders hold a scene's takes. */
function sceneOf(folder: string): number | null {
  return path.basename(path.dirname(folder)) === "Takes" ? sceneNumberOf(path.basename(folder)) : null;
}

export function isOfAuditions(folder: string): boolean {
  return path.basename(path.dirname(folder)) === "Auditions";
}

/** A late clip shows and ends like any run, so that ACTION does not order the scene again meanwhile. */
function lateRun(
  studio: Studio,
  { film, order, sceneNumber }: { film: string | null; order: OpenClip; sceneNumber: number },
) {
  const about = { projectPath: film, sceneNumber };
  let shown: DirectorPipelineState | undefined;

  function end(phase: "done" | "error", result: DirectorResult): void {
    const isOurs = studio.pipeline === shown;
    // Another run keeps its state, and the take is found on the disk.
    if (isOurs || !studio.pipeline.isRunning) {
      studio.pipeline = { isRunning: false, phase, ...about, pendingResult: result };
    }
    if (isOurs) broadcastToWindows(studio, "director:progress", { phase, ...about });
    broadcastToWindows(studio, "director:pipeline-complete", result);
    keepTake(studio, result);
  }

  return {
    /** The host says that it still films. */
    goesOn() {
      const isRecent = studio.clock.now() - Date.parse(order.orderedAt) < anHour;
      if (isRecent && !studio.pipeline.isRunning) {
        shown = { isRunning: true, phase: "shooting", ...about };
        studio.pipeline = shown;
        broadcastToWindows(studio, "director:progress", { phase: "shooting", ...about });
      } else if (!isRecent && studio.pipeline === shown) {
        // A job that never ends would bar every other scene.
        studio.pipeline = { isRunning: false, phase: "" };
        broadcastToWindows(studio, "director:progress", { phase: "done", ...about });
      }
    },
    succeed(videoPath: string, durationSeconds: number) {
      const isPickupShot = sceneNumber === 0 || sceneNumber === -2;
      const { ordered } = order;
      const cost = priceOf(studio, order, durationSeconds);
      const take = { videoPath, durationSeconds, isPickupShot, ...(ordered && { ordered, cost }) };
      end("done", { success: true, isLateClip: true, ...about, ...take });
      broadcastToWindows(studio, "render:take-ready", about);
    },
    fail(error: string) {
      if (shown && studio.pipeline === shown) {
        end("error", { success: false, isLateClip: true, ...about, error });
      }
    },
  };
}

const anHour = 60 * 60_000;

/** Seedance 2.5 has a price for each size of picture, and nobody knows any more which it was. */
function priceOf({ markup }: Studio, { endpoint }: OpenClip, sceneDurationSecs: number): number | undefined {
  if (endpoint.includes("seedance-2.5")) return undefined;
  const videoModel = endpoint.includes("seedance") ? "seedance" : endpoint;
  return renderCost({ videoModel, sceneDurationSecs }, markup).estimatedCost;
}

/** Nothing while nobody is signed in, or no key is set, for the service that has the order. */
async function serviceOf(studio: Studio, { endpoint }: OpenClip): Promise<ClipService<unknown> | undefined> {
  if (endpoint === faceSwapEndpoint) return studio.env.REPLICATE_API_TOKEN ? faceSwaps(studio) : undefined;
  if (endpoint.startsWith("veo-")) {
    if (!googleAiKey(studio.env)) return undefined;
    return veoClips(studio, await createGenAiClient(studio), {
      endpoint,
      tag: "[veo]",
      refusal: "No video.",
    });
  }
  return getAccessToken(studio)
    ? hostedClips(connectModelHost(studio), { endpoint, tag: "late" })
    : undefined;
}
