import fs from "node:fs";
import path from "node:path";
import { uniqueTime } from "../../../common/identifiers.ts";
import type { LongFormPlan } from "../../../common/plans.ts";
import { messageOf } from "../../../common/result.ts";
import type { Studio } from "../../studio.ts";
import { runFfmpeg } from "../media/ffmpeg.ts";
import { extractLastFrame } from "../media/frames.ts";
import { stitchClips } from "../media/join.ts";
import { assertStitchable, probeVideoFile } from "../media/measure.ts";
import { deleteTempFiles } from "../media/media-files.ts";
import { isNonRetryableRenderError } from "../model-host/errors.ts";
import { uploadReference } from "../model-host/upload.ts";
import { generateMultiShot, type MultiShotOrder } from "./clips.ts";
import { type KlingElement, remapChunkElements } from "./elements.ts";
import type { KlingModel, KlingRenderSettings } from "./requests.ts";

export interface LongFormOrder {
  plan: LongFormPlan;
  settings: KlingRenderSettings;
  outputDir: string;
  elements?: KlingElement[];
  /** Hears of each chunk, from 0, before it is filmed, and of the stitching at the end. */
  onProgress?: (chunkIndex: number, chunkCount: number, stage: "rendering" | "stitching") => void;
  /** The first frame of the scene. */
  continuityImageUrl?: string;
  /** A picture file for each chunk to start from; an empty text for none. */
  storyboardFrames?: string[];
  model?: KlingModel;
}

/** Films a whole scene chunk by chunk, each starting where the one before ended, and joins them into one take. When it
 *  fails, the chunks that are already filmed stay in the folder. */
export async function renderLongForm(
  studio: Studio,
  { plan, settings, outputDir, elements = [], onProgress, model, ...start }: LongFormOrder,
): Promise<{ videoPath: string; totalDuration: number; chunkCount: number }> {
  fs.mkdirSync(outputDir, { recursive: true });
  const count = plan.chunks.length;
  const frames = (start.storyboardFrames ?? []).map((file) => (file && fs.existsSync(file) ? file : null));
  if (start.storyboardFrames) {
    console.log(`${tag} Storyboard: ${frames.filter(Boolean).length}/${frames.length} frames loaded`);
  }

  let anchor = start.continuityImageUrl || elements[0]?.imageUrl;
  const takes: string[] = [];
  for (const [index, chunk] of plan.chunks.entries()) {
    onProgress?.(index, count, "rendering");
    console.log(`${tag} Chunk ${index + 1}/${count}: ${chunk.shots.length} shots, ${chunk.totalDuration}s`);
    const frame = frames[index];
    if (frame) {
      anchor = await uploadReference(studio, frame);
      console.log(`${tag} Chunk ${index + 1} anchor → storyboard frame ${index}`);
    }
    const shots = index === 0 ? withEstablishingShot(chunk.shots) : chunk.shots;
    const take = await filmChunk(studio, `${index + 1}/${count}`, {
      ...remapChunkElements(shots, elements),
      settings,
      outputDir,
      model,
      negativePrompt: plan.negativePrompt,
      styleReminder: chunk.styleReminder,
      styleAnchor: plan.styleAnchor,
      continuityImageUrl: anchor,
    });
    takes.push(take);
    console.log(`${tag} Chunk ${index + 1} complete → ${take}`);
    if (index + 1 < count && !frames[index + 1]) {
      anchor = (await uploadLastFrame(studio, take, index + 2)) ?? anchor;
    }
  }

  const videoPath = path.join(outputDir, `kling_longform_${uniqueTime(studio.clock.now())}.mp4`);
  await joinTakes(takes, videoPath, () => onProgress?.(count, count, "stitching"));
  console.log(`${tag} ✓ Done → ${videoPath} (~${plan.totalDuration}s, ${count} chunks)`);
  return { videoPath, totalDuration: plan.totalDuration, chunkCount: count };
}

const tag = "[kling/long-form]";
const mostAttempts = 3;

function withEstablishingShot<Shot extends { prompt: string }>([first, ...others]: Shot[]): Shot[] {
  if (!first) return [];
  const prompt = `Wide establishing shot. All characters visible in frame. ${first.prompt}`;
  return [{ ...first, prompt }, ...others];
}

/** Films a chunk until its clip can be used. A refusal would only be repeated, so it ends the render at once. An order
 *  that nobody confirmed is given again: giving up would cost the user the finished chunks too. */
async function filmChunk(studio: Studio, chunk: string, order: MultiShotOrder): Promise<string> {
  let problem = "";
  for (let attempt = 1; attempt <= mostAttempts; attempt++) {
    if (attempt > 1) await studio.clock.sleep(3000);
    const ending = attempt < mostAttempts ? " — retrying" : "";
    try {
      const { videoPath } = await generateMultiShot(studio, order);
      const { ok, reason } = await probeVideoFile(videoPath);
      if (ok) return videoPath;
      deleteTempFiles([videoPath]);
      problem = `chunk probed corrupt (${reason})`;
      console.warn(
        `${tag} Chunk ${chunk} corrupt on attempt ${attempt}/${mostAttempts} (${reason})${ending}`,
      );
    } catch (error) {
      if (isNonRetryableRenderError(error)) throw error;
      problem = messageOf(error);
      console.warn(
        `${tag} Chunk ${chunk} generation failed on attempt ${attempt}/${mostAttempts} (${problem})${ending}`,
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
async function joinTakes(takes: string[], videoPath: string, onStitching: () => void): Promise<void> {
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

const frameOfAll =
  "scale=1280:720:force_original_aspect_ratio=decrease,pad=1280:720:(ow-iw)/2:(oh-ih)/2:color=black,fps=24";
const encoding = ["-c:v", "libx264", "-c:a", "copy", "-crf", "18", "-preset", "fast"];
