/*
 * Starts an export and hands back a record of it at once, while the work goes on behind `answer`.
 * The record changes as it runs: `tell` writes the percentage into it and pushes to whichever page
 * it holds at that moment, so another window can take over midway. Failures of the export become
 * an answer, not a rejection.
 */
import path from "node:path";
import type { SequenceExportRequest } from "../../../bridge/contracts/edit.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { dismissed, type PageRequest } from "../../handlers.ts";
import { diskTrouble } from "../../media/media-files.ts";
import { ProgramError } from "../../media/run-program.ts";
import { type Studio, whileAwake } from "../../studio.ts";
import { exportSequence } from "./export-sequence.ts";

/** An export goes on when the window that asked for it is reloaded. */
export interface RunningExport {
  readonly request: SequenceExportRequest;
  readonly answer: Promise<Result<{ outputPath: string }>>;
  percent: number;
  /** Whoever is told how it goes: the last one that asked. */
  page: PageRequest;
  stop(): void;
}

export function runExport(studio: Studio, request: SequenceExportRequest, page: PageRequest): RunningExport {
  const { outputPath } = request;
  const stopping = new AbortController();
  const tell = (percent: number) => {
    run.percent = percent;
    run.page.push("sequence:export-progress", { percent });
  };
  // Marked before the work begins, so that a second request for the same path can be refused;
  // `finally` lifts the mark however the work ends.
  studio.exporting.add(outputPath);
  async function work(): Promise<Result<{ outputPath: string }>> {
    try {
      await whileAwake(studio, "system", () => exportSequence(request, tell, stopping.signal));
      run.page.push("sequence:export-progress", { percent: 100, done: true, outputPath });
      return { success: true, outputPath };
    } catch (error) {
      // After a stop, whatever the export throws counts as dismissed, and nothing is logged.
      if (stopping.signal.aborted) return dismissed;
      console.error("[export] Failed:", messageOf(error));
      return { success: false, error: reasonOf(error, path.dirname(outputPath)) };
    } finally {
      studio.exporting.delete(outputPath);
    }
  }
  const run: RunningExport = {
    request,
    // It refers to the run, which has to be there first.
    answer: Promise.resolve().then(work),
    percent: 0,
    page,
    stop: () => stopping.abort(),
  };
  return run;
}

function reasonOf(error: unknown, folder: string): string {
  // The disk is asked first, since trouble there can also be what ended ffmpeg.
  const trouble = diskTrouble(error, folder);
  if (trouble) return trouble;
  if (error instanceof ProgramError) return `ffmpeg exited ${error.exitCode}: ${error.report.slice(-400)}`;
  return messageOf(error);
}
