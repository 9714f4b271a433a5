import { keepAsking, untilOnline } from "../media/keep-asking.ts";
import type { Studio } from "../studio.ts";

const faceSwapModel =
  "arabyai-replicate/roop_face_swap:11b6bf0f4e14d808f655e87e5448233cceff10a45f659d71539cafb7163b2e84";

/** Puts the face of a picture on the people of a video, and answers the address of the new video. The swap is ordered
 *  once: from then on it is paid for, and asked about until it is done. */
export async function swapFace(studio: Studio, face: string, video: string): Promise<string | undefined> {
  const { clock } = studio;
  const order = { version: faceSwapModel.split(":")[1], input: { swap_image: face, target_video: video } };
  const ordering = () => call(studio, "", { method: "POST", body: JSON.stringify(order) });
  let swap = await keepAsking(clock, ordering, { tag, ...untilOnline });
  console.log(`${tag} Ordered ${swap.id}`);
  while (!["succeeded", "failed", "canceled", "aborted"].includes(swap.status)) {
    await clock.sleep(2000);
    const question = () => call(studio, `/${encodeURIComponent(swap.id)}`);
    swap = await keepAsking(clock, question, { tag, canPass: isHiccup });
  }
  if (swap.status !== "succeeded") throw new Error(swap.error || `The face swap was ${swap.status}.`);
  return addressIn(swap.output);
}

/** Whether a swap can be ordered at all. */
export function checkFaceSwapToken({ env }: Studio): void {
  if (!env.REPLICATE_API_TOKEN) throw new FaceSwapError(401, "REPLICATE_API_TOKEN is not set");
}

const tag = "[effects:face-swap]";

interface Prediction {
  id: string;
  status: string;
  output?: unknown;
  error?: string | null;
}

class FaceSwapError extends Error {
  readonly status: number;

  constructor(status: number, reason: string) {
    super(`Replicate answered ${status}: ${reason}`);
    this.status = status;
  }
}

async function call({ env }: Studio, path: string, order: RequestInit = {}): Promise<Prediction> {
  const address = `${env.REPLICATE_BASE_URL || "https://api.replicate.com"}/v1/predictions${path}`;
  // An order may have arrived although its answer is late.
  const signal = order.body ? undefined : AbortSignal.timeout(60_000);
  const answer = await fetch(address, { ...order, headers: headersWith(env.REPLICATE_API_TOKEN), signal });
  if (answer.ok) return answer.json();
  const { detail } = Object(await answer.json().catch(() => null));
  throw new FaceSwapError(answer.status, typeof detail === "string" ? detail : answer.statusText);
}

/** A token with characters that no header may hold would be quoted in the error, and so in the log. */
function headersWith(token = ""): Headers {
  try {
    return new Headers({ authorization: `Bearer ${token}`, "content-type": "application/json" });
  } catch {
    throw new FaceSwapError(401, "REPLICATE_API_TOKEN holds characters that no token has");
  }
}

/** Only the question was lost, not the swap. */
function isHiccup(error: unknown): boolean {
  return !(error instanceof FaceSwapError) || [408, 429].includes(error.status) || error.status >= 500;
}

/** Versions of the model have answered with an address, a file, or a list whose last entry is the video. */
function addressIn(output: unknown): string | undefined {
  const last = Array.isArray(output) ? output.at(-1) : output;
  const address = typeof last === "string" ? last : (last as { url?: unknown } | null)?.url;
  return typeof address === "string" && address ? address : undefined;
}
