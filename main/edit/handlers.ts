/*
 * Answers requests to restyle a clip and to export, follow or stop a film. Restyles share one
 * queue, while the export started last is kept in `running`, where a reloaded window finds it
 * again and a stop request reaches it.
 */
import path from "node:path";
import { failure, messageOf } from "../../common/result.ts";
import { takeTurns } from "../../common/take-turns.ts";
import { dismissed, handlers, refusalOfOtherFilm } from "../handlers.ts";
import { projectMediaFolder } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { type RunningExport, runExport } from "./export/run-export.ts";
import { klingRestyleClip } from "./restyle.ts";

/** Restyled clips and finished films. */
export function editHandlers(studio: Studio) {
  let running: RunningExport | null = null;
  const inTurn = takeTurns();
  return handlers({
    async "kling:restyle-clip"(request, page) {
      if (!request?.videoPath || !request.prompt) {
        return { success: false, error: "Missing videoPath or prompt" };
      }
      const refusal = refusalOfOtherFilm(studio, page);
      if (refusal) return refusal;
      try {
        // Settled before the wait for a turn, so that a film opened meanwhile does not change
        // where this clip goes.
        const outputDir = projectMediaFolder(studio, "Takes", "restyle");
        const videoPath = await inTurn(() => klingRestyleClip(studio, { ...request, outputDir }));
        return { success: true, videoPath };
      } catch (error) {
        console.error("[restyle] Failed:", messageOf(error));
        return failure(error);
      }
    },
    "sequence:export"(request, page) {
      if (studio.exporting.has(request.outputPath)) {
        const name = path.basename(request.outputPath);
        return failure(new Error(`${name} is being exported already. Give this film another name.`));
      }
      const run = runExport(studio, request, page);
      running = run;
      return run.answer.finally(() => {
        // Another export may have taken the place: when A ends after B began, B must stay within
        // reach.
        if (running === run) running = null;
      });
    },
    "sequence:follow-export"(_, page) {
      if (!running) return dismissed;
      running.page = page;
      page.push("sequence:export-progress", { percent: running.percent, request: running.request });
      return running.answer;
    },
    "sequence:stop-export"() {
      running?.stop();
      // Answers only when the run has ended: with `dismissed` if the stop cut it short, with the
      // film's path if it was finished first.
      return running?.answer ?? dismissed;
    },
  });
}
