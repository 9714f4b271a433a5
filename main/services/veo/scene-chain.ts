import fs from "node:fs";
import path from "node:path";
import type { GoogleGenAI } from "@google/genai";
import { uniqueTime } from "../../../common/identifiers.ts";
import type { PlannedSegment } from "../../../common/plans.ts";
import { messageOf } from "../../../common/result.ts";
import { grabVideoFrame } from "../../media/frames.ts";
import { concatenateVideoFiles } from "../../media/join.ts";
import { LostOrderError } from "../../media/keep-asking.ts";
import { getVideoDuration } from "../../media/measure.ts";
import { deleteTempFiles, isOnDisk } from "../../media/media-files.ts";
import { noteInOrder } from "../../order-in-work.ts";
import type { Studio } from "../../studio.ts";
import { LateJobError } from "../claim-job.ts";
import { createGenAiClient } from "../gemini/client.ts";
import type { VideoRenderResult } from "../video-render.ts";
import { runVeoOperation, type VeoClip } from "./film.ts";
import { extension, newClip, veoClipSeconds, veoModel } from "./requests.ts";

export interface VeoScene {
  segments: Pick<PlannedSegment, "description" | "prompt">[];
  /** The scene's first frame, unless the storyboard has one. */
  primaryHeadshotPath?: string | null;
  /** First frames, by segment. */
  storyboardFramePaths?: (string | null | undefined)[];
  outputDir: string;
  useFastModel?: boolean;
  /** Of the film. */
  aspect?: string;
  /** Hears of each segment, from 1, before it is filmed. */
  onProgress?: (segment: number, count: number) => void;
}

export type VeoChain = VideoRenderResult &
  Required<Pick<VideoRenderResult, "segmentCount" | "segmentPaths">> & {
    /** The second at which each segment begins; null for one that could not be filmed. */
    segmentStarts: (number | null)[];
  };

/** Films a scene clip by clip, each going on where the last one ended, and joins them. Only the first clip is vital:
 *  another one that can't be filmed is left out. The single clips stay; who asked for them deletes them. */
export async function generateSceneVideoChain(studio: Studio, scene: VeoScene): Promise<VeoChain> {
  const { segments, outputDir, onProgress } = scene;
  const count = segments.length;
  if (count === 0) throw new Error("No segments provided to generateSceneVideoChain");
  const model = veoModel(scene.useFastModel);
  console.log(`${log} ${count} segment(s) on ${model}, ${veoClipSeconds * count}s expected`);
  for (const { description, prompt } of segments) console.log(`${log} ${description}\n${prompt}`);
  fs.mkdirSync(outputDir, { recursive: true });
  const client = await createGenAiClient(studio);

  const clips: VeoClip[] = [];
  /** What makes up the film: fewer than the clips, where a clip holds the one before. */
  const parts: { videoPath: string; seconds: number }[] = [];
  const segmentStarts: (number | null)[] = [];
  for (const [index, { prompt }] of segments.entries()) {
    onProgress?.(index + 1, count);
    const shot: Shot = { scene, client, model, prompt, number: index + 1, tag: `seg${index + 1}/${count}` };
    const last = clips.at(-1);
    try {
      const extended = last && (await extend(studio, shot, last));
      const { videoPath, ...clip } = extended ?? (await filmAnew(studio, shot, last));
      const seconds = await getVideoDuration(videoPath);
      const startsAt = parts.reduce((sum, part) => sum + part.seconds, 0);
      // Veo answers an extension with the whole video so far, or with the new part alone. Two clips of the same length
      // differ by some frames.
      if (extended && seconds > parts.at(-1)!.seconds + 1) parts.pop();
      clips.push({ videoPath, ...clip });
      parts.push({ videoPath, seconds });
      segmentStarts.push(startsAt);
    } catch (error) {
      if (!last) throw error;
      segmentStarts.push(null);
      console.error(`${log} [${shot.tag}] ${messageOf(error)}`);
      console.warn(
        `${log} [${shot.tag}] Skipping segment ${shot.number}, continuing with ${clips.length} segment(s)`,
      );
    }
  }

  const segmentPaths = clips.map(({ videoPath }) => videoPath);
  let [videoPath] = segmentPaths as [string];
  if (clips.length > 1) {
    videoPath = path.join(outputDir, `chain_${uniqueTime(studio.clock.now())}.mp4`);
    noteInOrder({ whole: videoPath });
    await concatenateVideoFiles(
      parts.map((part) => part.videoPath),
      videoPath,
    );
  }
  return {
    videoPath,
    segmentPaths,
    durationSeconds: veoClipSeconds * clips.length,
    segmentCount: clips.length,
    segmentStarts,
  };
}

const log = "[veo-chain]";

interface Shot {
  scene: VeoScene;
  client: GoogleGenAI;
  model: string;
  prompt: string;
  /** From 1. */
  number: number;
  tag: string;
}

/** Answers nothing when the last clip can't be extended. */
async function extend(
  studio: Studio,
  { scene, client, model, prompt, number, tag }: Shot,
  last: VeoClip,
): Promise<VeoClip | undefined> {
  try {
    return await runVeoOperation(studio, client, extension(model, prompt, last.videoObject.video), {
      outputDir: scene.outputDir,
      prefix: `ext_s${number}`,
      tag,
    });
  } catch (error) {
    // It may be filmed and paid for all the same.
    if (error instanceof LateJobError || error instanceof LostOrderError) throw error;
    console.warn(`${log} [${tag}] ⚠️  Veo extension FAILED: ${messageOf(error)}`);
    return undefined;
  }
}

async function filmAnew(
  studio: Studio,
  { scene, client, model, prompt, number, tag }: Shot,
  last: VeoClip | undefined,
): Promise<VeoClip> {
  const { outputDir, primaryHeadshotPath, storyboardFramePaths, aspect } = scene;
  const grabbed = path.join(outputDir, `lastframe_s${number}_${uniqueTime(studio.clock.now())}.jpg`);
  let picture = storyboardFramePaths?.[number - 1];
  try {
    if (!isOnDisk(picture)) picture = last && (await grabEnd(last, grabbed)) ? grabbed : primaryHeadshotPath;
    const clip = newClip(model, prompt, isOnDisk(picture) ? picture : null, aspect);
    return await runVeoOperation(studio, client, clip, { outputDir, prefix: `seg_s${number}`, tag });
  } finally {
    deleteTempFiles([grabbed]);
  }
}

async function grabEnd({ videoPath, durationSeconds }: VeoClip, picture: string): Promise<boolean> {
  // A clip that holds those before it is longer than it was asked to be.
  const length = (await getVideoDuration(videoPath)) || durationSeconds;
  try {
    await grabVideoFrame(videoPath, length - 0.5, picture);
    return true;
  } catch (error) {
    console.warn(`${log} No last frame of ${path.basename(videoPath)}: ${messageOf(error)}`);
    return false;
  }
}
