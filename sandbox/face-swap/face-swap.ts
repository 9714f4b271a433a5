import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { isPlayedJob, lostPlayedJob, playedJob } from "../../common/played-jobs.ts";
import { putFaceOn } from "../media/changed-video.ts";
import type { Answer, Call, Sandbox, Service } from "../service.ts";

const version = "11b6bf0f4e14d808f655e87e5448233cceff10a45f659d71539cafb7163b2e84";

interface Prediction {
  id: string;
  version: string;
  status: "starting" | "processing" | "succeeded" | "failed" | "canceled";
  input: object;
  output: unknown;
  error: string | null;
  logs: string;
  created_at: string;
  urls: { get: string; cancel: string };
}

const predictions = new Map<string, { prediction: Prediction; finished: Promise<void> }>();

/** Stands in for the host of the face-swap model: a prediction is made, then asked about until it is done. */
export const faceSwap: Service = (call, sandbox) => {
  const token = call.headers.authorization?.replace(/^(Bearer|Token) /, "");
  if (token !== sandbox.settings.REPLICATE_API_TOKEN) {
    return problem(401, "Unauthenticated", "You did not pass a valid authentication token");
  }
  const [, id, cancel] = call.path.match(/^(?:\/v1)?\/predictions(?:\/([\w-]+)(\/cancel)?)?$/) ?? [
    call.path,
    "unknown",
  ];
  if (!id && call.method === "POST") return predict(call, sandbox);
  const known = predictions.get(id ?? "");
  if (!known && id && isPlayedJob(id)) return { body: { id, status: "failed", error: lostPlayedJob } };
  if (!known) return problem(404, "Not found", "The requested resource could not be found.");
  if (cancel) known.prediction.status = "canceled";
  return { body: known.prediction };
};

async function predict(call: Call, sandbox: Sandbox): Promise<Answer> {
  const request = call.json() as { version?: string; input?: Record<string, string> };
  const input = request.input ?? {};
  if (request.version?.split(":").at(-1) !== version) {
    return problem(422, "Invalid version or not permitted", "The specified version does not exist.");
  }
  const missing = ["swap_image", "target_video"].find((name) => !input[name]);
  if (missing) return problem(422, "Input validation failed", `- input: ${missing} is required\n`);

  const id = playedJob(randomUUID());
  const address = `${sandbox.address}/face-swap/v1/predictions/${id}`;
  const prediction: Prediction = {
    id,
    version,
    status: "starting",
    input,
    output: null,
    error: null,
    logs: "",
    created_at: new Date().toISOString(),
    urls: { get: address, cancel: `${address}/cancel` },
  };
  const finished = swap(prediction, `face-swap${call.path}`, input, sandbox);
  predictions.set(id, { prediction, finished });
  // A caller may keep the line open for the result, a minute at most.
  if (call.headers.prefer?.startsWith("wait"))
    await Promise.race([finished, wait(60_000, undefined, { ref: false })]);
  return { status: 201, body: prediction };
}

async function swap(
  prediction: Prediction,
  endpoint: string,
  input: Record<string, string>,
  sandbox: Sandbox,
) {
  const delay = sandbox.delay(endpoint);
  const refused =
    sandbox.takeSwitch("content-refusal", endpoint) ?? sandbox.takeSwitch("likeness-refusal", endpoint);
  const empty = sandbox.takeSwitch("empty-result", endpoint);
  const form = sandbox.takeReply(endpoint);
  prediction.status = "processing";
  try {
    await delay;
    if (refused) throw new Error(String(refused.body ?? "No face was found in the source image."));
    const [face, video] = await Promise.all(
      [input.swap_image, input.target_video].map((url) => sandbox.fetchFile(url!)),
    );
    if (!face || !video) throw new Error("One of the files could not be downloaded.");
    const url = sandbox.publish(await putFaceOn(video, face), "mp4");
    prediction.output = empty ? null : inForm(form, url);
    prediction.status = "succeeded";
  } catch (error) {
    prediction.error = (error as Error).message;
    prediction.status = "failed";
  }
}

/** Versions of the model have answered with an address, a file or a list of files. A queued reply of "file" or "list"
 *  asks for the others; any other reply is the output itself. */
function inForm(form: unknown, url: string): unknown {
  if (form === "file") return { url };
  if (form === "list") return [`${url}?preview`, url];
  return form ?? url;
}

function problem(status: number, title: string, detail: string): Answer {
  return { status, body: { title, detail, status } };
}
