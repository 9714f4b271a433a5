import { firstPicture } from "../../../common/direct/first-picture.ts";
import { withPlainCues } from "../../../common/spoken-lines.ts";
import { modelName } from "../../../common/video-models.ts";
import { getVideoDuration } from "../../media/measure.ts";
import { isOnDisk } from "../../media/media-files.ts";
import { assertKeyServes } from "../../services/gemini/client.ts";
import { omniClipSeconds } from "../../services/omni/requests.ts";
import { generateSceneVideoChain } from "../../services/omni/scene-chain.ts";
import { nameOf } from "../cast-into-look.ts";
import { singleOn } from "../coverage-single.ts";
import { type FilmedTake, type Run, readyNotice } from "../engine.ts";
import { inTurn } from "../in-turn.ts";
import { inPieces } from "../lines-in-plan.ts";
import { prepareScene } from "../prepare-scene.ts";
import { dressForTake } from "../scene-clothes.ts";
import { factsOf } from "../scene-facts.ts";
import { planSegments } from "../segment-plan.ts";
import { dialogueOf, finishTake, speakDialogue, speechOver } from "../speech.ts";
import { framesOfChunks } from "./chunk-frames.ts";

/** Films a scene as a chain of clips, each going on where the last one ended. The model speaks in all of them, and is
 *  heard unless the whole cast has voices. */
export async function filmOnOmni(run: Run): Promise<FilmedTake> {
  const { studio, request, takeFolder } = run;
  await assertKeyServes(studio);
  const scene = await inTurn(studio, async () => {
    const scene = await prepareScene(run);
    return { ...scene, cast: await dressForTake(factsOf(run, scene.look), scene.cast) };
  });
  const single = scene.cast.find((member) => nameOf(member) === singleOn(request));
  const { targetSceneDuration: seconds = 0 } = request;
  // Its clips are shorter than the stretches in which other engines film.
  const count = seconds > 0 ? Math.ceil(seconds / omniClipSeconds) : undefined;
  const segments = await planSegments(run, scene, { count, segmentSeconds: omniClipSeconds });
  run.report("shooting", 0, segments.length);
  const prompts = segments.map(({ prompt }) => withPlainCues(prompt));
  const speaking = speakDialogue(run, inPieces(dialogueOf(request), prompts));
  const chain = await generateSceneVideoChain(studio, {
    segments,
    primaryHeadshotPath: single?.picture ?? scene.primaryReference,
    // They show the whole scene.
    storyboardFramePaths: single ? [] : firstFrames(run, segments.length),
    outputDir: takeFolder,
    aspect: request.styleContext?.aspectRatio,
    onProgress(segment, count) {
      run.report("shooting", segment, count);
      if (segment === count) run.ordersLastClip();
    },
    // A failed run clears up what was spoken, too.
  }).finally(() => speaking);

  const missing = segments.length - chain.segmentCount;
  if (missing > 0) {
    run.warn(
      `${modelName("veo-3-fast")} could not film ${missing} of this scene's ${segments.length} segments — what happens and is said in them is missing from the take.`,
      "at once",
    );
  }
  run.report("finalizing");
  const shots = prompts.map((prompt, i) => ({ prompt, startsAt: chain.segmentStarts[i]! }));
  const speech = await speechOver(run, await speaking, shots, await getVideoDuration(chain.videoPath));
  const { videoPath, hasSpeech } = await finishTake(run, chain.videoPath, speech);
  run.temporaryFiles.push(...chain.segmentPaths);
  return {
    take: {
      videoPath,
      durationSeconds: await getVideoDuration(videoPath),
      segmentCount: chain.segmentCount,
      usedElevenLabsAudio: hasSpeech,
      segmentDescriptions: segments.map(({ description }) => description),
    },
    notice: readyNotice(request),
  };
}

/** The pictures that clips start from, as far as there are any. A pickup shot has a frame of its own. */
function firstFrames(run: Run, clips: number): string[] {
  const { preselectedAnchorPath, isPickupShot, sceneContinuityPacket } = run.request;
  if (isPickupShot && isOnDisk(preselectedAnchorPath)) return [preselectedAnchorPath];
  const first = firstPicture(sceneContinuityPacket, isOnDisk)?.imagePath ?? "";
  return framesOfChunks(run, clips).with(0, first);
}
