import path from "node:path";
import { failure, messageOf } from "../../common/result.ts";
import { handlers, refusalOfOtherFilm } from "../handlers.ts";
import { diskTrouble } from "../media/media-files.ts";
import { ProgramError } from "../media/run-program.ts";
import { projectMediaFolder } from "../storage/media-folder.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { exportSequence } from "./export/export-sequence.ts";
import { klingRestyleClip } from "./restyle.ts";

/** Restyled clips and finished films. */
export function editHandlers(studio: Studio) {
  return handlers({
    async "kling:restyle-clip"(request, page) {
      if (!request?.videoPath || !request.prompt) {
        return { success: false, error: "Missing videoPath or prompt" };
      }
      const refusal = refusalOfOtherFilm(studio, page);
      if (refusal) return refusal;
      try {
        const outputDir = projectMediaFolder(studio, "Takes", "restyle");
        return { success: true, videoPath: await klingRestyleClip(studio, { ...request, outputDir }) };
      } catch (error) {
        console.error("[restyle] Failed:", messageOf(error));
        return failure(error);
      }
    },
    async "sequence:export"(request, page) {
      const { outputPath } = request;
      const tell = (percent: number) => page.push("sequence:export-progress", { percent });
      studio.exporting.add(outputPath);
      try {
        await whileAwake(studio, "system", () => exportSequence(request, tell));
        page.push("sequence:export-progress", { percent: 100, done: true, outputPath });
        return { success: true, outputPath };
      } catch (error) {
        console.error("[export] Failed:", messageOf(error));
        return { success: false, error: reasonOf(error, path.dirname(outputPath)) };
      } finally {
        studio.exporting.delete(outputPath);
      }
    },
  });
}

function reasonOf(error: unknown, folder: string): string {
  const report = error instanceof ProgramError ? error.report : "";
  if (report.includes("No space left on device")) return "The disk is full.";
  if (error instanceof ProgramError) return `ffmpeg exited ${error.exitCode}: ${report.slice(-400)}`;
  return diskTrouble(error, folder) ?? messageOf(error);
}
