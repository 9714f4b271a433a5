import { useEffect, useState } from "react";
import type { PlayedCut } from "../../../common/edit/played-cut.ts";
import { messageOf } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { isMac } from "../../kit/accelerators.ts";
import { ask } from "../../kit/ask.tsx";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ModalBody, ModalFooter } from "../../kit/modal.tsx";
import { ProgressBar } from "../../kit/steps.tsx";
import { DevelopingFilm } from "./developing-film.tsx";
import styles from "./export-dialog.module.css";
import type { ExportQuality } from "./quality-presets.ts";
import type { RunningExport } from "./running-export.ts";

export interface SequenceExport {
  phase: "form" | "exporting" | "done";
  percent: number;
  output: string;
  error: string;
  setError: (error: string) => void;
  start: (path: string, quality: ExportQuality) => void;
}

/** Follows the export of a cut from its start, or one that runs already. */
export function useExportRun(cut: PlayedCut, running?: RunningExport): SequenceExport {
  const [phase, setPhase] = useState<SequenceExport["phase"]>(running ? "exporting" : "form");
  const [percent, setPercent] = useState(running?.percent ?? 0);
  const [output, setOutput] = useState("");
  const [error, setError] = useState("");

  useEffect(
    () =>
      onStudioEvent("sequence:export-progress", (progress) => {
        setPercent(progress.percent);
        if (!("done" in progress)) return;
        setOutput(progress.outputPath);
        setPhase("done");
      }),
    [],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the same export as long as the dialog is open.
  useEffect(() => {
    if (running) void untilEnd(running.answer);
  }, []);

  /** Success has been told before. */
  async function untilEnd(ending: RunningExport["answer"]): Promise<void> {
    try {
      const answer = await ending;
      if (answer.success) return;
      if (!answer.canceled) throw new Error(answer.error);
      setPhase("form");
    } catch (error) {
      setError(messageOf(error) || "Export failed");
      setPhase("form");
    }
  }

  return {
    ...{ phase, percent, output, error, setError },
    start(path, quality) {
      setPhase("exporting");
      setPercent(0);
      setOutput(path);
      void untilEnd(bridge()!.sequenceExport({ ...cut, outputPath: path, quality }));
    },
  };
}

interface ExportRunProps {
  cut: PlayedCut;
  quality: ExportQuality;
  run: SequenceExport;
  onClose: () => void;
}

/** How far the export is, and what came of it. */
export function ExportRun({ cut, quality, run: { phase, percent, output }, onClose }: ExportRunProps) {
  const isDone = phase === "done";
  return (
    <>
      <ModalBody>
        <DevelopingFilm cut={cut} percent={percent} />
        {isDone ? (
          <>
            <p className={styles.done} role="status">
              <Icon name="check" />
              Export complete
            </p>
            <p className={styles.path}>{output}</p>
            <Button onClick={() => void bridge()!.revealInFinder(output)}>
              {isMac ? "Reveal in Finder" : "Show in Folder"}
            </Button>
          </>
        ) : (
          <>
            <ProgressBar label="Encoding" value={percent / 100} />
            <p className={styles.encoding}>
              {`Encoding${quality === "high" ? " (this may take a while)" : ""}…`}
              <b>{`${percent}%`}</b>
            </p>
          </>
        )}
      </ModalBody>
      <ModalFooter>
        {isDone ? (
          <Button tone="gold" onClick={onClose}>
            Done
          </Button>
        ) : (
          <Button tone="quiet" onClick={stop}>
            Stop Export
          </Button>
        )}
      </ModalFooter>
    </>
  );
}

async function stop(): Promise<void> {
  const choice = await ask({
    type: "warning",
    message: "Stop the export?",
    detail: "What is done of the file is not kept.",
    buttons: ["Stop", "Keep Exporting"],
    defaultId: 1,
    cancelId: 1,
  });
  if (choice === 0) await bridge()!.sequenceStopExport();
}
