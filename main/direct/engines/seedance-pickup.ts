import { isOnDisk } from "../../media/media-files.ts";
import { generateSeedanceVideo } from "../../services/seedance/segment.ts";
import type { FilmedTake, Run } from "../engine.ts";
import { pickupFailure } from "../pickup-shot.ts";

/** Films one clip from its prompt, between the frames that the user chose for it. */
export async function filmPickup(run: Run): Promise<FilmedTake> {
  const { studio, takeFolder, request } = run;
  const { sceneText = "", styleContext: style = {}, preselectedAnchorPath, pickupEndFramePath } = request;
  const look =
    style.contentMode === "animation"
      ? style.animationStyle || "animated cinematic"
      : style.directingStyle || style.filmStock || "cinematic";
  const opening = isOnDisk(preselectedAnchorPath) ? preselectedAnchorPath : null;
  // The model knows no last frame without a first one.
  const ending = opening && isOnDisk(pickupEndFramePath) ? pickupEndFramePath : null;

  run.report("shooting", 1, 1);
  run.ordersLastClip();
  const { videoPath, durationSeconds } = await generateSeedanceVideo(studio, {
    prompt: [
      [look, sceneText].filter(Boolean).join(". "),
      opening && "@Image1 — Opening frame — start the clip from this exact composition.",
      ending && "@Image2 — Ending frame — conclude the clip at this exact composition.",
    ]
      .filter(Boolean)
      .join("\n"),
    openingFramePath: opening,
    endImagePath: ending,
    outputDir: takeFolder,
    aspectRatio: style.aspectRatio ?? "16:9",
    durationSecs: request.pickupDurationSecs,
  }).catch((error) => {
    throw pickupFailure(error);
  });
  return {
    take: {
      ...{ videoPath, durationSeconds, segmentCount: 1, usedElevenLabsAudio: false },
      ...{ segmentDescriptions: [sceneText], isPickupShot: true, pickupPrompt: sceneText },
    },
  };
}
