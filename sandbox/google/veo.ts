/*
 * Imitates a long-running video service: a request gets an operation name at once, the film is
 * made in the background, and the caller asks by that name until it is done. Both sides share one
 * map, whose operations are changed in place. Switches in the sandbox can turn the result into an
 * empty one or a refusal; otherwise a new video is made or an earlier one extended.
 */
import { randomInt, randomUUID } from "node:crypto";
import { isLostJob, lostWords } from "../lost-jobs.ts";
import { openAlbum } from "../media/album.ts";
import { endOf, joinVideos } from "../media/changed-video.ts";
import { probe } from "../media/probe.ts";
import { makeVideo } from "../media/video.ts";
import type { Answer, Call, Sandbox } from "../service.ts";
import { failure } from "./google.ts";

/**
 * Starts with just a name. done arrives together with either response or error, so a finished
 * operation always has an outcome.
 */
interface Operation {
  name: string;
  done?: boolean;
  response?: object;
  error?: object;
}

interface Instance {
  prompt?: string;
  image?: { bytesBase64Encoded?: string; mimeType?: string };
  video?: { uri?: string; encodedVideo?: string };
}

/**
 * Held in memory and not cleared, so a restart empties it. filmOperation then knows a lost job by
 * the UUID that ends its name.
 */
const operations = new Map<string, Operation>();

/** How much an extension adds. */
const addedSeconds = 7;

export function startFilming(call: Call, model: string, sandbox: Sandbox): Answer {
  const { instances, parameters = {} } = call.json() as {
    instances?: Instance[];
    parameters?: { aspectRatio?: string; durationSeconds?: number };
  };
  const instance = instances?.[0];
  if (!instance?.prompt) return failure(400, "INVALID_ARGUMENT", "The prompt is missing.");
  const operation: Operation = { name: `models/${model}/operations/${randomUUID()}` };
  operations.set(operation.name, operation);
  const endpoint = `google${call.path}`;
  // Begun before the filming and awaited after it, so the two overlap: with a delay of 5 seconds
  // and 3 seconds of work, the operation is done after about 5, not 8. A failed film does not wait
  // for it.
  const delay = sandbox.delay(endpoint);
  film(endpoint, instance, parameters, sandbox)
    .then(async (response) => {
      await delay;
      Object.assign(operation, { done: true, response: { generateVideoResponse: response } });
    })
    .catch((error: Error) => {
      Object.assign(operation, { done: true, error: { code: 13, message: error.message } });
    });
  return { body: { name: operation.name } };
}

export function filmOperation(name: string): Answer | undefined {
  const operation = operations.get(name);
  if (operation) return { body: operation };
  return isLostJob(name) ? { body: { name, done: true, error: { code: 5, message: lostWords } } } : undefined;
}

async function film(
  endpoint: string,
  { prompt = "", image, video }: Instance,
  { aspectRatio = "16:9", durationSeconds = 8 }: { aspectRatio?: string; durationSeconds?: number },
  sandbox: Sandbox,
): Promise<object> {
  if (sandbox.takeSwitch("empty-result", endpoint)) return {};
  if (sandbox.takeSwitch("content-refusal", endpoint) ?? sandbox.takeSwitch("likeness-refusal", endpoint)) {
    const reason = "The prompt or the image could not be used, because it may show a real person.";
    return { raiMediaFilteredCount: 1, raiMediaFilteredReasons: [reason] };
  }
  // Read only after the refusals, so a refused call leaves these two untouched.
  const onlyNew = sandbox.takeSwitch("extension-only", endpoint);
  const inline = sandbox.takeReply(endpoint) === "encodedVideo";

  const picture = image?.bytesBase64Encoded;
  // A video outranks a picture: it sets the size and the first frame, and the requested duration
  // gives way to addedSeconds.
  const base = video && (await fileOf(video, sandbox));
  const shape = base
    ? await probe(base)
    : aspectRatio === "9:16"
      ? { width: 720, height: 1280 }
      : { width: 1280, height: 720 };
  const made = await makeVideo(
    {
      shots: [{ prompt, seconds: base ? addedSeconds : durationSeconds }],
      width: shape.width,
      height: shape.height,
      seed: randomInt(1_000_000),
      sound: true,
      firstFrame: base ? await endOf(base) : picture ? Buffer.from(picture, "base64") : undefined,
    },
    openAlbum(sandbox.folder),
  );
  // An 8-second base comes back as about 15 seconds, or as the 7 new ones alone when only those
  // are wanted.
  const whole = base && !onlyNew ? await joinVideos(base, made) : made;
  const address = inline
    ? { encodedVideo: whole.toString("base64") }
    : { uri: `${sandbox.publish(whole, "mp4")}?alt=media` };
  return { generatedSamples: [{ video: { ...address, encoding: "video/mp4" } }] };
}

async function fileOf(
  { uri, encodedVideo }: NonNullable<Instance["video"]>,
  sandbox: Sandbox,
): Promise<Uint8Array> {
  if (encodedVideo) return Buffer.from(encodedVideo, "base64");
  // Addresses from film end in ?alt=media, so the query is cut off before the lookup.
  const file = uri ? await sandbox.fetchFile(uri.split("?")[0]!) : null;
  // The request has been answered by now, so this reaches the caller as the operation's error.
  if (!file) throw new Error("The video to extend was not found.");
  return file;
}
