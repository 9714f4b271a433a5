import { useState } from "react";
import { useFailureUntilLeft, useOrder } from "../../film/orders.ts";
import { IconButton } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Modal, ModalHeader } from "../../kit/modal.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { trainWorld, worldPlace } from "./train-world.ts";
import { TrainedWorldView } from "./trained-world-view.tsx";
import { TrainingSubmittedView } from "./training-submitted-view.tsx";
import { beginWorldDraft, useWorldDraft } from "./world-draft.ts";
import { WorldSetupForm } from "./world-setup-form.tsx";
import styles from "./worlds.module.css";

/** Trains the film's own world, and shows the one it has. */
export function WorldBuilderDialog({ onClose }: { onClose: () => void }) {
  useState(beginWorldDraft);
  const world = useProjectStore((state) => state.worldBuilder);
  const { inWork } = useOrder(...worldPlace);
  useFailureUntilLeft(...worldPlace);
  const isTraining = inWork?.isLate;
  const [isExpanded, setExpanded] = useState(false);
  const [areSettingsOpen, setSettingsOpen] = useState(false);
  const [isSubmitted, setSubmitted] = useState(false);

  function toggleSize(): void {
    setExpanded(!isExpanded);
    if (!isExpanded) setSettingsOpen(true);
  }

  function train(): void {
    const { worldName, triggerWord, trainingMode, steps, images } = useWorldDraft.getState();
    setSubmitted(true);
    void trainWorld({
      ...{ worldName, triggerWord, trainingMode, steps },
      images: images.map(({ path, caption }) => ({ path, caption: caption.trim() })),
    });
  }

  return (
    <Modal label="World Builder" place={isExpanded ? "large" : "centre"} onClose={() => onClose()}>
      <ModalHeader
        title={
          <span className={styles.title}>
            <Signs>🌐</Signs> World Builder <Badge colour="var(--yellow)">Under Construction</Badge>
          </span>
        }
        subtitle="Train your world's visual DNA. Every generation in this project will look like your world."
        onClose={onClose}
      >
        <IconButton
          icon={isExpanded ? "shrink" : "expand"}
          label={isExpanded ? "Collapse" : "Expand"}
          onClick={toggleSize}
        />
      </ModalHeader>
      {isSubmitted && isTraining && world ? (
        <TrainingSubmittedView world={world} onClose={onClose} />
      ) : world && (isTraining || world.loraUrl) ? (
        <TrainedWorldView world={world} />
      ) : (
        <WorldSetupForm
          isExpanded={isExpanded}
          areSettingsOpen={areSettingsOpen}
          onToggleSettings={() => setSettingsOpen(!areSettingsOpen)}
          onTrain={train}
        />
      )}
    </Modal>
  );
}
