import { useEffect, useRef, useState } from "react";
import { type PlayedCut, playedCut } from "../../../common/edit/played-cut.ts";
import type { Sequence } from "../../../common/edit/timeline.ts";
import { plainPath } from "../../../common/local-path.ts";
import { messageOf } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { isMac } from "../../kit/accelerators.ts";
import { ask, confirmWithUser } from "../../kit/ask.tsx";
import { Button, IconButton } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { ProgressBar } from "../../kit/steps.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { useExportStore } from "../../stores/export.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fileOfClip } from "../../stores/timeline/clip-file.ts";
import { allClips } from "../../stores/timeline/sequences.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { DevelopingFilm } from "./developing-film.tsx";
import styles from "./export-dialog.module.css";
import { missingFiles, outputFile, proposedName } from "./output-file.ts";
import { type ExportQuality, exportQualityPresets } from "./quality-presets.ts";
import { type RunningExport, useRunningExport } from "./running-export.ts";

/** Takes a sequence home as one file. */
export function ExportSequenceDialog() {
  const { isDialogOpen, exportingSequenceId, closeDialog } = useExportStore();
  const { running, forget } = useRunningExport();
  const close = () => {
    forget();
    closeDialog();
  };
  if (running) return <OpenDialog {...running} running={running} onClose={close} />;
  if (!isDialogOpen || !exportingSequenceId) return null;
  return <SequenceDialog key={exportingSequenceId} id={exportingSequenceId} onClose={close} />;
}

function SequenceDialog({ id, onClose }: { id: string; onClose: () => void }) {
  // As it was when the dialog opened: an export outlives whatever happens to the film meanwhile.
  const [sequence] = useState(() => useTimelineStore.getState().sequences.find((each) => each.id === id));
  const [cut] = useState(() => sequence && playedCut(sequence, fileOfClip));
  return (
    sequence && cut && <OpenDialog title={sequence.name} cut={cut} sequence={sequence} onClose={onClose} />
  );
}

type Phase = "form" | "exporting" | "done";

interface OpenDialogProps {
  title: string;
  cut: PlayedCut;
  /** Its clips whose files are gone are named. */
  sequence?: Sequence;
  /** The export that the dialog shows from the beginning. */
  running?: RunningExport;
  onClose: () => void;
}

function OpenDialog({ title, cut, sequence, running, onClose }: OpenDialogProps) {
  const film = useProjectStore((state) => state.currentProject?.name) ?? "Untitled Project";
  const [phase, setPhase] = useState<Phase>(running ? "exporting" : "form");
  /** After the press it is looked, and perhaps asked, whether the file is there already. */
  const [isLooking, setLooking] = useState(false);
  const isOpen = useRef(true);
  const [quality, setQuality] = useState<ExportQuality>(running?.quality ?? "high");
  const [name, setName] = useState("");
  /** A file that the user has agreed to replace. */
  const [replaced, setReplaced] = useState("");
  const [percent, setPercent] = useState(running?.percent ?? 0);
  const [output, setOutput] = useState("");
  const [error, setError] = useState("");

  useEffect(() => setName(proposedName(film)), [film]);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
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

  async function exportSequence(): Promise<void> {
    setError("");
    if (cut.clips.length === 0) return setError("No exportable video clips in this sequence.");
    setLooking(true);
    try {
      const { path, isTaken } = await outputFile(name);
      // A clip of the film is refused whatever the user says.
      const isOwn = [...cut.clips, ...cut.sounds].some(({ filePath }) => plainPath(filePath) === path);
      const question = `${path} is there already. Do you want to replace it?`;
      if (isTaken && !isOwn && path !== replaced && !(await confirmWithUser(question, "Replace"))) return;
      if (!isOpen.current) return;
      setPhase("exporting");
      setPercent(0);
      setOutput(path);
      await untilEnd(bridge()!.sequenceExport({ ...cut, outputPath: path, quality }));
    } catch (error) {
      setError(messageOf(error) || "Export failed");
    } finally {
      setLooking(false);
    }
  }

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

  async function choosePlace(): Promise<void> {
    const filters = [{ name: "MP4 Video", extensions: ["mp4"] }];
    const { canceled, filePath } = await bridge()!.showSaveDialog({ defaultPath: name, filters });
    if (canceled || !filePath) return;
    setName(filePath);
    setReplaced(filePath);
  }

  const isExporting = phase === "exporting";
  const close = () => isExporting || onClose();
  return (
    <Modal label="Export Sequence" width={552} onClose={close}>
      <ModalHeader title="Export Sequence" subtitle={title}>
        <IconButton icon="close" label="Close" disabled={isExporting} onClick={close} />
      </ModalHeader>
      <ModalBody>
        {phase === "form" && (
          <div className={styles.form}>
            <section>
              <h3>Quality</h3>
              <Choices
                label="Quality"
                look="tiles"
                columns={3}
                chosen={quality}
                onChoose={setQuality}
                choices={exportQualityPresets.map(({ id, label, subtitle, icon }) => ({
                  id,
                  label: (
                    <span className={styles.quality}>
                      <Icon name={icon} size={14} />
                      {label}
                    </span>
                  ),
                  text: subtitle,
                }))}
              />
            </section>
            <div className={styles.place}>
              <TextField
                label="Save to Downloads as"
                placeholder="filename.mp4"
                spellCheck={false}
                value={name}
                onChange={setName}
              />
              <IconButton icon="folder" label="Choose location" onClick={choosePlace} />
            </div>
            {sequence && <MissingClips sequence={sequence} />}
            {error && <ErrorBox message={error} />}
          </div>
        )}
        {phase !== "form" && <DevelopingFilm cut={cut} percent={percent} />}
        {isExporting && (
          <>
            <ProgressBar label="Encoding" value={percent / 100} />
            <p className={styles.encoding}>
              {`Encoding${quality === "high" ? " (this may take a while)" : ""}…`}
              <b>{`${percent}%`}</b>
            </p>
          </>
        )}
        {phase === "done" && (
          <>
            <p className={styles.done} role="status">
              <Icon name="check" />
              Export complete
            </p>
            <p className={styles.path}>{output || name}</p>
            <Button onClick={() => output && void bridge()!.revealInFinder(output)}>
              {isMac ? "Reveal in Finder" : "Show in Folder"}
            </Button>
          </>
        )}
      </ModalBody>
      <ModalFooter>
        {phase === "done" && (
          <Button tone="gold" onClick={close}>
            Done
          </Button>
        )}
        {isExporting && (
          <Button tone="quiet" onClick={stop}>
            Stop Export
          </Button>
        )}
        {phase === "form" && (
          <>
            <Button tone="quiet" onClick={close}>
              Cancel
            </Button>
            <Button tone="gold" waiting={isLooking} onClick={exportSequence}>
              Export
            </Button>
          </>
        )}
      </ModalFooter>
    </Modal>
  );
}

/** Names the clips that will not be in the film because their files are gone. */
function MissingClips({ sequence }: { sequence: Sequence }) {
  const [names, setNames] = useState<string[]>([]);
  useEffect(() => {
    const fileOf = (clip: Parameters<typeof fileOfClip>[0]) => fileOfClip(clip) ?? "/no file";
    const { clips, sounds } = playedCut(sequence, fileOf);
    const played = [...clips, ...sounds].map((piece) => ({ ...piece, filePath: plainPath(piece.filePath) }));
    let isGone = false;
    void missingFiles(played.map(({ filePath }) => filePath)).then((missing) => {
      const ids = new Set(played.flatMap(({ clipId, filePath }) => (missing.has(filePath) ? [clipId] : [])));
      const lost = allClips(sequence).filter((clip) => ids.has(clip.id));
      if (!isGone) setNames([...new Set(lost.map((clip) => clip.name))]);
    });
    return () => {
      isGone = true;
    };
  }, [sequence]);
  if (names.length === 0) return null;
  const more = names.length > 5 ? ` and ${names.length - 5} more` : "";
  return (
    <p className={styles.missing} role="status">
      {`Not in the film, because their files are gone: ${names.slice(0, 5).join(", ")}${more}.`}
    </p>
  );
}
