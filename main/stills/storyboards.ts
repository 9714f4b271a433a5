import fs from "node:fs";
import path from "node:path";
import type { StoryboardRequest } from "../../bridge/contracts/stills.ts";
import { sceneKey } from "../../common/continuity.ts";
import { frameToFilm } from "../../common/direct/first-picture.ts";
import type { PaintedStoryboard, StoryboardFrameResult } from "../../common/direct/painted-storyboard.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { wholeSceneNumber } from "../../common/path-segments.ts";
import type { LongFormPlan } from "../../common/plans.ts";
import { messageOf, type Result } from "../../common/result.ts";
import { counted } from "../../common/words.ts";
import type { PageRequest } from "../handlers.ts";
import { copyWhole, isOnDisk } from "../media/media-files.ts";
import { openJobsIn } from "../services/open-jobs.ts";
import { filmPart, settingOf } from "../storage/film-part.ts";
import { readJsonSafe, writeJsonAtomic } from "../storage/json-file.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";
import { type CastStillActor, paintCastStill } from "./cast-still.ts";
import { frameCast, peopleInWords } from "./frame-cast.ts";
import { toldPlace } from "./prompt-rules.ts";
import { actionIn, describeFrames, type PlannedFrame } from "./storyboard-frames.ts";
import { planStoryboard } from "./storyboard-plan.ts";

/** Plans a scene and paints one frame for each part of the plan, all at the same time. */
export async function drawStoryboard(
  studio: Studio,
  film: string,
  order: StoryboardRequest,
  page: PageRequest,
): Promise<Result<PaintedStoryboard>> {
  const sceneNumber = wholeSceneNumber(order.sceneNumber);
  // Neither planners nor painters know the scene before.
  const { heading: sceneHeading } = settingOf(studio, film, sceneNumber, order.sceneHeading ?? "");
  const request = { ...order, sceneHeading };
  const scene = sceneFolders(studio, film, sceneNumber);
  const planFile = path.join(scene.inFilm("production", "storyboards"), "plan-cache.json");
  const run = path.join(scene.media("Storyboards"), String(uniqueTime(studio.clock.now())));
  for (const folder of [path.dirname(planFile), run]) fs.mkdirSync(folder, { recursive: true });

  page.push("storyboard:progress", { phase: "planning" });
  const plan = await planStoryboard(studio, film, request);
  if (plan.chunks.length === 0) return { success: true, frames: [], chunkCount: 0 };
  console.log(`${tag} The scene is planned in ${counted(plan.chunks.length, "chunk")}`);
  // Should the studio die, the frames of this run are found again with their own words.
  writeJsonAtomic(path.join(run, "plan-cache.json"), plan);

  page.push("storyboard:progress", { phase: "describing" });
  const planned = await describeFrames(studio, request, plan);

  const firstFrame = isOnDisk(request.anchorFramePath) ? path.join(run, "frame-0.jpg") : null;
  if (firstFrame) await copyWhole(request.anchorFramePath!, firstFrame);
  const toPaint = planned.slice(firstFrame ? 1 : 0);
  page.push("storyboard:progress", { phase: "generating", frame: 0, total: planned.length });
  const cast = castOf(studio, film, request);
  // The scene's opening frame shows the place as the film has it.
  const frame = frameToFilm(filmPart(studio, film, "sceneContinuity")[sceneKey(sceneNumber)]);
  const locationImage =
    [firstFrame, frame?.imagePath, request.locationImagePath].find((file) => isOnDisk(file)) ?? null;
  const painted = await Promise.all(
    toPaint.map(async (frame) => {
      const result = await generateStoryboardFrame(studio, request, frame, { run, cast, locationImage });
      if (result.success) {
        const progress = { phase: "generating", frame: frame.index + 1, total: planned.length } as const;
        page.push("storyboard:progress", progress);
      }
      return result;
    }),
  );

  const [firstFailure] = painted;
  if (firstFailure && !painted.some(({ success }) => success)) {
    // Nothing of it may take the place of a storyboard that was good. Frames that are paid for come later.
    if (openJobsIn(run).length === 0) fs.rmSync(run, { recursive: true, force: true });
    return { success: false, error: firstFailure.error };
  }
  writeJsonAtomic(planFile, plan);
  page.push("storyboard:progress", { phase: "done" });
  const given = firstFrame ? [{ ...planned[0]!, path: firstFrame, success: true }] : [];
  return { success: true, frames: [...given, ...painted], chunkCount: plan.chunks.length };
}

/** What there is of a storyboard that was painted into this folder, where nobody waited for the end. */
export function storyboardIn(run: string): PaintedStoryboard | undefined {
  const plan = readJsonSafe<LongFormPlan | null>(path.join(run, "plan-cache.json"), null);
  const frames = plan?.chunks.map(({ shots }, index): StoryboardFrameResult => {
    const file = path.join(run, `frame-${index}.jpg`);
    const words = shots[0]?.description ?? "";
    const success = isOnDisk(file);
    return { index, path: success ? file : "", description: words, scriptBeat: words, success };
  });
  return frames && { frames, chunkCount: frames.length };
}

const tag = "[storyboard]";

/** Without any picture of the cast, one person stands for all of them. */
function castOf(
  studio: Studio,
  film: string,
  { sceneNumber, actors = [], look }: StoryboardRequest,
): CastStillActor[] {
  const cast = frameCast(studio, film, sceneNumber, actors, { look });
  const inWords = peopleInWords(actors) || "characters in scene";
  return cast.length > 0 ? cast : [{ actorName: "Character", physicalDescription: inWords }];
}

interface FrameSurroundings {
  /** The folder of all frames. */
  run: string;
  cast: CastStillActor[];
  locationImage: string | null;
}

/** Paints one frame. A failure is its own: the others are worth having without it. */
async function generateStoryboardFrame(
  studio: Studio,
  request: StoryboardRequest,
  { index, description, scriptBeat }: PlannedFrame,
  { run, cast, locationImage }: FrameSurroundings,
): Promise<StoryboardFrameResult> {
  try {
    const frame = await paintCastStill(studio, {
      actors: cast,
      folder: run,
      name: `frame-${index}.jpg`,
      location: toldPlace([request.sceneHeading, request.locationDescription].filter(Boolean).join(". ")),
      style: request.styleDescription,
      aspect: request.targetAspectRatio || "16:9",
      locationImage,
      script: request.scriptContent,
      notes: await actionIn(studio, description, request.notes),
    });
    console.log(`${tag} ✓ Frame ${index} → ${frame}`);
    return { index, path: frame, description, scriptBeat, success: true };
  } catch (error) {
    console.error(`${tag} Frame ${index} failed:`, messageOf(error));
    return { index, path: "", description, scriptBeat, success: false, error: messageOf(error) };
  }
}
