import fs from "node:fs";
import path from "node:path";
import type { GeneratedVideo, GenerateVideosOperation, GoogleGenAI } from "@google/genai";
import { uniqueTime } from "../../../common/identifiers.ts";
import { messageOf } from "../../../common/result.ts";
import { downloadWithRetry } from "../../media/download.ts";
import { isOffline, keepAsking, untilOnline } from "../../media/keep-asking.ts";
import { isOnDisk, writeWhole } from "../../media/media-files.ts";
import type { Clock, Studio } from "../../studio.ts";
import { createGenAiClient, googleAiKey, googleErrorText } from "../gemini/client.ts";
import { assertPlayable, type VideoRenderResult } from "../video-render.ts";
import { newClip, type VeoRequest, veoClipSeconds, veoModel } from "./requests.ts";

/** Films a single clip. */
export async function generateVeoVideo(
  studio: Studio,
  {
    prompt,
    primaryHeadshotPath: picture,
    outputDir,
    useFastModel,
  }: {
    prompt: string;
    /** The first frame. */
    primaryHeadshotPath?: string | null;
    outputDir: string;
    useFastModel?: boolean;
  },
): Promise<VideoRenderResult> {
  const model = veoModel(useFastModel);
  const start = prompt.length > 300 ? `${prompt.slice(0, 300)}…` : prompt;
  console.log(`[veo] ${model}, image: ${picture ? path.basename(picture) : "none"}\n${start}`);
  const image = isOnDisk(picture) ? picture : null;
  if (picture && !image) console.warn(`[veo] Image reference path does not exist — skipping: ${picture}`);
  const client = await createGenAiClient(studio);
  const { videoPath } = await film(studio, client, newClip(model, prompt, image), {
    name: path.join(outputDir, "seg"),
    tag: "[veo]",
    pauses: [30_000, 60_000],
    refusal: "No video returned from Veo API — operation likely filtered by safety system.",
  });
  return { videoPath, durationSeconds: veoClipSeconds };
}

export interface VeoClip {
  videoPath: string;
  durationSeconds: number;
  /** What an extension of the clip starts from. */
  videoObject: GeneratedVideo;
}

/** Films one clip of several. */
export function runVeoOperation(
  studio: Studio,
  client: GoogleGenAI,
  request: VeoRequest,
  { outputDir, prefix, tag }: { outputDir: string; prefix: string; tag: string },
): Promise<VeoClip> {
  return film(studio, client, request, {
    name: path.join(outputDir, prefix),
    tag: `[veo] [${tag}]`,
    pauses: [12_000, 24_000],
    refusal: "No video returned — likely filtered by safety system.",
  });
}

interface Manner {
  /** The file's path up to the time in its name. */
  name: string;
  /** Begins every line of the log. */
  tag: string;
  /** Milliseconds to wait after each failed attempt but the last. */
  pauses: number[];
  /** What to say when Veo finished without a video. */
  refusal: string;
}

async function film(
  studio: Studio,
  client: GoogleGenAI,
  request: VeoRequest,
  { name, tag, pauses, refusal }: Manner,
): Promise<VeoClip> {
  const { clock, env } = studio;
  const started = clock.now();
  const response = await generate(clock, client, request, { tag, pauses });
  const videos = response?.generatedVideos ?? [];
  const { videoBytes, uri } = videos[0]?.video ?? {};
  console.log(
    `${tag} Done in ${((clock.now() - started) / 1000).toFixed(1)}s: ` +
      `${videos.length} video(s), bytes: ${Boolean(videoBytes)}, URI: ${uri ?? "none"}`,
  );
  const [videoObject] = videos;
  if (!videoObject) {
    console.warn(`${tag} Reasons given: ${response?.raiMediaFilteredReasons?.join(" ") || "none"}`);
    throw new Error(`${tag} ${refusal}`);
  }

  const videoPath = `${name}_${uniqueTime(clock.now())}.mp4`;
  fs.mkdirSync(path.dirname(videoPath), { recursive: true });
  if (videoBytes) {
    await writeWhole(videoPath, (file) => fs.promises.writeFile(file, videoBytes, "base64"));
  } else if (uri) {
    const address = `${uri}${uri.includes("?") ? "&" : "?"}key=${encodeURIComponent(googleAiKey(env) ?? "")}`;
    await downloadWithRetry(clock, address, videoPath, { tag: "veo" }).catch((error) => {
      const Failure = isOffline(error) ? LostClipError : Error;
      throw new Failure(`${tag} ${messageOf(error)}`, { cause: error });
    });
  } else throw new Error(`${tag} Video data has neither bytes nor URI.`);
  await assertPlayable(videoPath, tag);
  console.log(`${tag} Saved → ${videoPath}`);
  return { videoPath, durationSeconds: veoClipSeconds, videoObject };
}

/** Has Veo film, again when it could not start or failed. */
async function generate(
  clock: Clock,
  client: GoogleGenAI,
  request: VeoRequest,
  { tag, pauses }: Pick<Manner, "tag" | "pauses">,
): Promise<GenerateVideosOperation["response"]> {
  for (let attempt = 1; ; attempt++) {
    const order = () => client.models.generateVideos(request);
    const operation = await keepAsking(clock, order, { tag, ...untilOnline }).catch(failedStart);
    const { error, response } = await whenDone(clock, client, operation, tag);
    if (!error) return response;
    const message = String(error.message || "Veo failed and gave no reason.");
    const pause = pauses[attempt - 1];
    if (!pause || error.code === invalidArgument) throw new Error(message);
    console.warn(`${tag} Attempt ${attempt} failed (${message}). Retrying in ${pause / 1000}s…`);
    await clock.sleep(pause);
  }
}

/** Google's code for a request that will never be served. */
const invalidArgument = 3;

type Operation = Pick<GenerateVideosOperation, "done" | "error" | "response">;

function failedStart(error: unknown): Operation {
  return { done: true, error: { message: googleErrorText(error) } };
}

/** A clip that may well be filmed and paid for is out of reach. It must not be ordered again. */
export class LostClipError extends Error {}

async function whenDone(
  clock: Clock,
  client: GoogleGenAI,
  operation: Operation,
  tag: string,
): Promise<Operation> {
  const config = { httpOptions: { timeout: 60_000 } };
  const askAgain = () =>
    client.operations.getVideosOperation({ operation: operation as GenerateVideosOperation, config });
  for (let poll = 1; !operation.done; poll++) {
    console.log(`${tag} Poll #${poll} (${5 * poll}s elapsed) — waiting…`);
    await clock.sleep(5000);
    operation = await keepAsking(clock, askAgain, { tag, canPass: () => true }).catch((error) => {
      throw new LostClipError(`${tag} No word of the video for too long. ${googleErrorText(error)}`);
    });
  }
  return operation;
}
