import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { estimateDialogueDuration } from "../../../common/spoken-lines.ts";
import { answering, handlers } from "../../handlers.ts";
import { replaceVideoAudio } from "../../media/join.ts";
import { getVideoDuration } from "../../media/measure.ts";
import { deleteTempFiles } from "../../media/media-files.ts";
import { generateOmniVideo } from "../../services/omni/clips.ts";
import { generateDialogueAudio } from "../../services/voice/dialogue-audio.ts";
import { parseDialogue } from "../../services/voice/dialogue-lines.ts";
import type { Studio } from "../../studio.ts";
import { buildAuditionPlan } from "./plan.ts";

/** Single steps of filming, for a window that wants to go them one by one. */
export function singleStepHandlers(studio: Studio) {
  /** No render asks for it. */
  let videoModel = "veo-3-fast";

  return handlers({
    "video:get-model": () => videoModel,

    "video:set-model"(model) {
      videoModel = model;
      console.log("[ipc] Video model set to:", model);
      return { success: true };
    },

    "video:build-prompt": (request) =>
      answering("[ipc] video:build-prompt error:", async () => {
        const seconds = estimateDialogueDuration(request.dialogueLines ?? []);
        return { success: true, prompt: await buildAuditionPlan(studio, request, seconds) };
      }),

    "video:parse-dialogue": (request) =>
      answering(null, () => ({ success: true, lines: parseDialogue(request.sidesText) })),

    async "video:generate-dialogue-audio"(request) {
      const answer = await answering("[ipc] video:generate-dialogue-audio error:", () =>
        generateDialogueAudio(studio, request.characters, request.outputDir),
      );
      return { mixedAudioPath: "", perCharacterPaths: {}, ...answer };
    },

    "video:generate-audition": (request) =>
      answering("[ipc] video:generate-audition error:", async () => ({
        success: true,
        ...(await generateOmniVideo(studio, request)),
      })),

    "video:replace-audio": (request) =>
      answering("[ipc] video:replace-audio error:", async () => {
        const { videoPath, audioPath, outputPath } = request;
        await replaceVideoAudio(videoPath, audioPath, outputPath);
        return { success: true, outputPath, durationSeconds: await getVideoDuration(outputPath) };
      }),

    "video:cleanup-temp"({ paths }) {
      deleteTempFiles(paths.filter((file) => isOurs(studio, file)));
      return { success: true };
    },
  });
}

/** Whether it is a plain file in a place where the studio keeps its own. */
function isOurs({ folders, project }: Studio, file: string): boolean {
  const places = [folders.films, project.path, folders.data, os.tmpdir()];
  try {
    // Followed to its end, because a link on the way could lead anywhere.
    const folder = fs.realpathSync(path.dirname(file));
    return (
      fs.lstatSync(file).isFile() &&
      places.some((place) => {
        if (!place || !fs.existsSync(place)) return false;
        return `${folder}${path.sep}`.startsWith(`${fs.realpathSync(place)}${path.sep}`);
      })
    );
  } catch {
    return false;
  }
}
