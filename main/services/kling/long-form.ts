import fs from "node:fs";
import path from "node:path";
import { type FrameSize, stillFrameSizes } from "../../../common/aspects.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import type { LongFormPlan, PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { messageOf } from "../../../common/result.ts";
import { runFfmpeg } from "../../media/ffmpeg.ts";
import { extractLastFrame } from "../../media/frames.ts";
import { stitchClips } from "../../media/join.ts";
import { assertStitchable, getVideoDuration } from "../../media/measure.ts";
import { deleteTempFiles, isOnDisk } from "../../media/media-files.ts";
import { joinIntoTake } from "../../media/takes.ts";
import type { Studio } from "../../studio.ts";
import { isNonRetryableRenderError } from "../model-host/errors.ts";
import { uploadReference } from "../model-host/upload.ts";
import { BrokenOffError, CorruptClipError } from "../video-render.ts";
import { generateMultiShot, type KlingClip, type MultiShotOrder } from "./clips.ts";
import { type KlingElement, remapChunkElements } from "./elements.ts";
import { spreadOverClips } from "./fit-shots.ts";
import { filmedAspect, type KlingModel, type KlingRenderSettings } from "./requests.ts";

export interface LongFormOrder {
  plan: LongFormPlan;
  settings: KlingRenderSettings;
  outputDir: string;
  elements?: KlingElement[];
  /** Hears of each chunk, from 0, before a clip of it is filmed, and of the stitching at the end. */
  onProgress?: (chunkIndex: number, chunkCount: number, stage: "rendering" | "stitching") => void;
  /** The last clip is about to be ordered. */
  onLastClip?: () => void;
  /** The first frame of the scene. */
  continuityImageUrl?: string;
  /** A picture file for each chunk to start from; an empty text for none. */
  storyboardFrames?: string[];
  /** The scene's dialogue, where it is laid under the take later. A clip that comes too late for that gets its part. */
  speechPath?: string;
  /** False for a take that shows one of the cast alone. */
  opensWide?: boolean;
  model?: KlingModel;
}

/** Films a whole scene chunk by chunk, each starting where the one before ended, and joins them into one take. */
export async function renderLongForm(
  studio: Studio,
  order: LongFormOrder,
): Promise<{ videoPath: string; totalDuration: number; chunkCount: number }> {
  const { plan, outputDir, onProgress } = order;
  fs.mkdirSync(outputDir, { recursive: true });
  const count = plan.chunks.length;
  const clips = await clipsOf(studio, order);
  const takes: string[] = [];
  try {
    await filmInTurn(studio, order, clips, takes);
    const videoPath = path.join(outputDir, `kling_longform_${uniqueTime(studio.clock.now())}.mp4`);
    const frame = stillFrameSizes[filmedAspect(order.settings.aspectRatio)]!;
    await joinTakes(takes, videoPath, frame, () => onProgress?.(count, count, "stitching"));
    console.log(`${tag} ✓ Done → ${videoPath} (~${plan.totalDuration}s, ${count} chunks)`);
    return { videoPath, totalDuration: plan.totalDuration, chunkCount: count };
  } catch (error) {
    throw takes.length > 0 ? await keepFilmed(studio, takes, outputDir, error) : error;
  }
}

interface PlannedClip {
  chunk: PlannedChunk;
  shots: PlannedShot[];
  /** Of the storyboard; the clip starts from it. */
  frame?: string | null;
}

/** A chunk that is too long, says too much or shows too many faces for one clip takes several. */
async function clipsOf(
  studio: Studio,
  { plan, storyboardFrames, opensWide = true, model }: LongFormOrder,
): Promise<PlannedClip[]> {
  const pictures = (storyboardFrames ?? []).map((file) => isOnDisk(file) && file);
  if (storyboardFrames) {
    console.log(`${tag} Storyboard: ${pictures.filter(Boolean).length}/${pictures.length} frames loaded`);
  }
  // All before the first order: a picture that can't be sent must not cost clips that are already filmed.
  const frames: (string | null)[] = [];
  for (const file of pictures.slice(0, plan.chunks.length)) {
    frames.push(file ? await uploadReference(studio, file) : null);
  }
  return plan.chunks.flatMap((chunk, index) =>
    spreadOverClips(index === 0 && opensWide ? withEstablishingShot(chunk.shots) : chunk.shots, model).map(
      (shots, part) => ({ chunk, shots, frame: part === 0 ? frames[index] : null }),
    ),
  );
}

/** Adds each clip to the takes as soon as it is there. */
async function filmInTurn(
  studio: Studio,
  { plan, elements = [], speechPath, onProgress, onLastClip, ...order }: LongFormOrder,
  clips: PlannedClip[],
  takes: string[],
): Promise<void> {
  const count = plan.chunks.length;
  const speechSeconds = speechPath ? await getVideoDuration(speechPath) : 0;
  let seconds = 0;
  let anchor = order.continuityImageUrl || elements[0]?.imageUrl;
  for (const { chunk, shots, frame } of clips) {
    const number = plan.chunks.indexOf(chunk) + 1;
    onProgress?.(number - 1, count, "rendering");
    console.log(`${tag} Chunk ${number}/${count} (${chunk.totalDuration}s): ${shots.length} shots`);
    if (frame) {
      anchor = frame;
      console.log(`${tag} Chunk ${number} anchor → storyboard frame ${number - 1}`);
    }
    if (takes.length === clips.length - 1) onLastClip?.();
    const take = await filmClip(studio, `${number}/${count}`, {
      ...remapChunkElements(shots, elements),
      settings: order.settings,
      outputDir: order.outputDir,
      model: order.model,
      negativePrompt: plan.negativePrompt,
      styleReminder: chunk.styleReminder,
      styleAnchor: plan.styleAnchor,
      continuityImageUrl: anchor,
      speech: speechPath && seconds < speechSeconds ? { file: speechPath, from: seconds } : undefined,
    });
    takes.push(take.videoPath);
    seconds += take.durationSeconds;
    console.log(`${tag} Chunk ${number} complete → ${take.videoPath}`);
    const next = clips[takes.length];
    if (next && !next.frame) {
      const nextNumber = plan.chunks.indexOf(next.chunk) + 1;
      anchor = (await uploadLastFrame(studio, take.videoPath, nextNumber)) ?? anchor;
    }
  }
}

/** What is filmed is paid for. Left as clips it would be joined with those of the next try. */
async function keepFilmed(
  studio: Studio,
  takes: string[],
  outputDir: string,
  problem: unknown,
): Promise<unknown> {
  try {
    const videoPath = await joinIntoTake(takes, outputDir, studio.clock.now());
    deleteTempFiles(takes);
    console.warn(`${tag} Broken off after ${takes.length} clip(s), which are kept → ${videoPath}`);
    return new BrokenOffError(problem, videoPath);
  } catch (error) {
    console.error(`${tag} The clips that are filmed could not be joined: ${messageOf(error)}`);
    return problem;
  }
}

const tag = "[kling/long-form]";
const mostAttempts = 3;

function withEstablishingShot<Shot extends { prompt: string }>([first, ...others]: Shot[]): Shot[] {
  if (!first) return [];
  const prompt = `Wide establishing shot. All characters visible in frame. ${first.prompt}`;
  return [{ ...first, prompt }, ...others];
}

/** Films a clip until it can be used. A refusal would only be repeated, so it ends the render at once, and so does an
 *  order that may have been taken: it would be paid for twice. */
async function filmClip(studio: Studio, chunk: string, order: MultiShotOrder): Promise<KlingClip> {
  let problem = "";
  for (let attempt = 1; attempt <= mostAttempts; attempt++) {
    if (attempt > 1) await studio.clock.sleep(3000);
    const ending = attempt < mostAttempts ? " — retrying" : "";
    try {
      return await generateMultiShot(studio, order);
    } catch (error) {
      const isCorrupt = error instanceof CorruptClipError;
      if (!isCorrupt && isNonRetryableRenderError(error)) throw error;
      const failure = isCorrupt ? "corrupt" : "generation failed";
      const reason = isCorrupt ? error.reason : messageOf(error);
      problem = isCorrupt ? `chunk probed corrupt (${reason})` : reason;
      console.warn(
        `${tag} Chunk ${chunk} ${failure} on attempt ${attempt}/${mostAttempts} (${reason})${ending}`,
      );
    }
  }
  throw new Error(
    `${tag} chunk ${chunk} failed after ${mostAttempts} attempts — ${problem || "refusing to stitch a corrupt take"}`,
  );
}

/** Without the last frame the next chunk starts less seamlessly, which is no reason to stop. */
async function uploadLastFrame(studio: Studio, take: string, nextChunk: number): Promise<string | null> {
  const picture = take.replace(/\.mp4$/, "_lastframe.jpg");
  try {
    await extractLastFrame(take, picture);
    const url = await uploadReference(studio, picture);
    console.log(`${tag} Chunk ${nextChunk} anchor → last-frame continuity (no storyboard frame)`);
    return url;
  } catch (error) {
    console.warn(
      `${tag} Last-frame upload failed after retries — chunk ${nextChunk} will generate without continuity anchor:`,
      messageOf(error),
    );
    return null;
  } finally {
    deleteTempFiles([picture]);
  }
}

/** Brings the takes to one size and frame rate, joins them, and deletes them once they are joined. */
async function joinTakes(
  takes: string[],
  videoPath: string,
  { width, height }: FrameSize,
  onStitching: () => void,
): Promise<void> {
  const fitted = `scale=${width}:${height}:force_original_aspect_ratio=decrease`;
  const frameOfAll = `${fitted},pad=${width}:${height}:(ow-iw)/2:(oh-ih)/2:color=black,fps=24`;
  const normalised: string[] = [];
  try {
    for (const [index, take] of takes.entries()) {
      await assertStitchable(take, `chunk ${index + 1}/${takes.length}`);
      const copy = take.replace(/\.mp4$/, "_norm.mp4");
      normalised.push(copy);
      await runFfmpeg(["-y", "-i", take, "-vf", frameOfAll, ...encoding, copy]);
    }
    onStitching();
    console.log(`${tag} Stitching ${takes.length} chunk(s)…`);
    await stitchClips(normalised, videoPath);
  } finally {
    deleteTempFiles(normalised);
  }
  deleteTempFiles(takes);
}

// A key frame each second: the cutting room seeks in takes all the time.
const encoding = ["-c:v", "libx264", "-c:a", "copy", "-crf", "18", "-preset", "fast", "-g", "24"];
