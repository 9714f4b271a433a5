import path from "node:path";
import type { GeneratedVideo, GenerateVideosOperation, GoogleGenAI } from "@google/genai";
import { downloadWithRetry } from "../../media/download.ts";
import { keepAsking, lostOrder, mayHaveArrived, untilOnline } from "../../media/keep-asking.ts";
import { isOnDisk, keepWhole } from "../../media/media-files.ts";
import type { Studio } from "../../studio.ts";
import { longestWait } from "../claim-job.ts";
import { createGenAiClient, googleAiKey, googleErrorText } from "../gemini/client.ts";
import { type ClipService, orderClip } from "../order-clip.ts";
import { NoClipError, type VideoRenderResult } from "../video-render.ts";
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

/** Has Veo film, again when it could not start or failed. */
async function film(
  studio: Studio,
  client: GoogleGenAI,
  request: VeoRequest,
  { name, tag, pauses, refusal }: Manner,
): Promise<VeoClip> {
  for (let attempt = 1; ; attempt++) {
    const veo = veoClips(studio, client, { endpoint: request.model, tag, refusal });
    try {
      const place = () => veo.start(request);
      const { clip, videoPath } = await orderClip(studio.clock, veo, { name: `${name}_`, place });
      console.log(`${tag} Saved → ${videoPath}`);
      return { videoPath, durationSeconds: veoClipSeconds, videoObject: clip };
    } catch (error) {
      const pause = pauses[attempt - 1];
      if (!pause || !(error instanceof FailedOperation) || error.code === invalidArgument) throw error;
      console.warn(`${tag} Attempt ${attempt} failed (${error.message}). Retrying in ${pause / 1000}s…`);
      await studio.clock.sleep(pause);
    }
  }
}

/** Veo could not start, or gave up. */
class FailedOperation extends NoClipError {
  readonly code: unknown;

  constructor(message: unknown, code?: unknown) {
    super(String(message || "Veo failed and gave no reason."));
    this.code = code;
  }
}

/** Google's code for a request that will never be served. */
const invalidArgument = 3;

/** Veo as a service that films. Its jobs go by the name of their operation. */
export function veoClips(
  { clock, env }: Studio,
  client: GoogleGenAI,
  { endpoint, tag, refusal }: { endpoint: string; tag: string; refusal: string },
): ClipService<GeneratedVideo> & { start(request: VeoRequest): Promise<string> } {
  let operation: GenerateVideosOperation | undefined;

  async function askAbout(name: string): Promise<GenerateVideosOperation> {
    const config = { httpOptions: { timeout: 60_000 } };
    if (!operation) {
      const { GenerateVideosOperation } = await import("@google/genai");
      operation = Object.assign(new GenerateVideosOperation(), { name });
    }
    return client.operations.getVideosOperation({ operation, config });
  }

  return {
    tag,
    endpoint,
    async start(request) {
      const order = () => client.models.generateVideos(request);
      try {
        operation = await keepAsking(clock, order, { tag, ...untilOnline });
      } catch (error) {
        if (mayHaveArrived(error)) throw lostOrder(googleErrorText(error));
        throw new FailedOperation(googleErrorText(error));
      }
      if (!operation?.name) throw lostOrder("no name of an operation");
      return operation.name;
    },
    async outcome(name) {
      const started = clock.now();
      for (let poll = 1; !operation?.done; poll++) {
        if (operation) {
          console.log(`${tag} Poll #${poll} (${5 * poll}s elapsed) — waiting…`);
          if (clock.now() - started >= longestWait) throw new Error(`${tag} It takes too long.`);
          await clock.sleep(5000);
        }
        operation = await keepAsking(clock, () => askAbout(name), { tag, canPass: () => true });
      }
      const { error, response } = operation;
      if (error) throw new FailedOperation(error.message, error.code);
      const videos = response?.generatedVideos ?? [];
      const { videoBytes, uri } = videos[0]?.video ?? {};
      console.log(
        `${tag} Done in ${((clock.now() - started) / 1000).toFixed(1)}s: ` +
          `${videos.length} video(s), bytes: ${Boolean(videoBytes)}, URI: ${uri ?? "none"}`,
      );
      if (!videos[0]) {
        console.warn(`${tag} Reasons given: ${response?.raiMediaFilteredReasons?.join(" ") || "none"}`);
        throw new NoClipError(`${tag} ${refusal}`);
      }
      if (!videoBytes && !uri) throw new NoClipError(`${tag} Video data has neither bytes nor URI.`);
      return videos[0];
    },
    isVerdict: (error) => error instanceof NoClipError,
    fetch({ video }, file) {
      const { videoBytes, uri = "" } = video ?? {};
      if (videoBytes) {
        return keepWhole(file, videoBytes, "base64");
      }
      const key = encodeURIComponent(googleAiKey(env) ?? "");
      const address = `${uri}${uri.includes("?") ? "&" : "?"}key=${key}`;
      return downloadWithRetry(clock, address, file, { tag: "veo" });
    },
  };
}
