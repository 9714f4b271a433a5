import fs from "node:fs";
import path from "node:path";
import { sceneNumberOf } from "../../common/continuity.ts";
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

/** One of a scene becomes a take by itself. */
export async function fetchLateClip(studio: Studio, folder: string, order: OpenClip): Promise<void> {
  if (order.clip && fs.existsSync(path.join(folder, order.clip))) {
    noteInOrder({ file: path.join(folder, order.clip) });
    return strikeOut(folder, order, `${order.clip} is there`);
  }
  const service = await serviceOf(studio, order);
  // Somebody may have begun to wait for it meanwhile.
  if (!service || isClaimed(folder, order)) return;
  console.log(`[orders] Asking about ${order.endpoint} ${order.jobId} of ${order.orderedAt}`);
  const name = isOf("Takes", folder) ? takeNameIn(folder) : order.name;
  await claimClip(studio.clock, service, folder, order, { name });
}

/** Whether a folder holds what is made of a scene there. */
export function isOf(kind: "Takes" | "Auditions", folder: string): boolean {
  return path.basename(path.dirname(folder)) === kind && sceneNumberOf(path.basename(folder)) !== null;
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
