import { failure, messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import { projectMediaFolder } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { klingRestyleClip } from "./restyle.ts";

/** Restyled clips and finished films. */
export function editHandlers(studio: Studio) {
  return handlers({
    async "kling:restyle-clip"(request) {
      if (!request?.videoPath || !request.prompt) {
        return { success: false, error: "Missing videoPath or prompt" };
      }
      try {
        const outputDir = projectMediaFolder(studio, "Takes", "restyle");
        return { success: true, videoPath: await klingRestyleClip(studio, { ...request, outputDir }) };
      } catch (error) {
        console.error("[restyle] Failed:", messageOf(error));
        return failure(error);
      }
    },
  });
}
