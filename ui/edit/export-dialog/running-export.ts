import { useEffect, useState } from "react";
import type { SequenceExportRequest } from "../../../bridge/contracts/edit.ts";
import type { PlayedCut } from "../../../common/edit/played-cut.ts";
import type { Result } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import type { ExportQuality } from "./quality-presets.ts";

export interface RunningExport {
  title: string;
  cut: PlayedCut;
  quality: ExportQuality;
  percent: number;
  /** Comes when it has ended. */
  answer: Promise<Result<{ outputPath: string }>>;
}

/** An export goes on while the window is reloaded, and is found here again. */
export function useRunningExport(): { running: RunningExport | null; forget: () => void } {
  const [running, setRunning] = useState<RunningExport | null>(null);
  useEffect(() => {
    const stop = onStudioEvent("sequence:export-progress", (progress) => {
      if (!("request" in progress) || !progress.request) return;
      // The dialog sends a whole cut.
      const { outputPath, quality, ...cut } = progress.request as SequenceExportRequest & PlayedCut;
      setRunning({
        title: outputPath.split("/").at(-1) ?? "",
        cut,
        quality,
        percent: progress.percent,
        answer,
      });
    });
    const answer = bridge()!.sequenceFollowExport();
    answer.catch(() => {});
    return stop;
  }, []);
  return { running, forget: () => setRunning(null) };
}
