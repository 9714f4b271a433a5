import { useEffect, useState } from "react";
import { type PlayedCut, playedCut } from "../../../common/edit/played-cut.ts";
import type { Sequence } from "../../../common/edit/timeline.ts";
import { IconButton } from "../../kit/button.tsx";
import { Modal, ModalHeader } from "../../kit/modal.tsx";
import { useExportStore } from "../../stores/export.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fileOfClip } from "../../stores/timeline/clip-file.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { ExportForm, type ExportWish } from "./export-form.tsx";
import { ExportRun, useExportRun } from "./export-run.tsx";
import { proposedName } from "./output-file.ts";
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
  const [wish, setWish] = useState<ExportWish>({
    ...{ quality: running?.quality ?? "high", name: "", replaced: "" },
  });
  const change = (changed: Partial<ExportWish>) => setWish((wish) => ({ ...wish, ...changed }));
  const run = useExportRun(cut, running);
  useEffect(() => setWish((wish) => ({ ...wish, name: proposedName(film) })), [film]);

  const isExporting = run.phase === "exporting";
  const close = () => isExporting || onClose();
  return (
    <Modal label="Export Sequence" width={552} onClose={close}>
      <ModalHeader title="Export Sequence" subtitle={title}>
        <IconButton icon="close" label="Close" disabled={isExporting} onClick={close} />
      </ModalHeader>
      {run.phase === "form" ? (
        <ExportForm {...{ cut, sequence, wish, run }} onChange={change} onClose={close} />
      ) : (
        <ExportRun {...{ cut, run }} quality={wish.quality} onClose={close} />
      )}
    </Modal>
  );
}
