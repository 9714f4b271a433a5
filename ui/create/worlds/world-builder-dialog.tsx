import { useEffect, useState } from "react";
import { IconButton } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Modal, ModalHeader } from "../../kit/modal.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { lookUpWorld, trainWorld, useIsBeingOrdered } from "./train-world.ts";
import { TrainedWorldView } from "./trained-world-view.tsx";
import { TrainingSubmittedView } from "./training-submitted-view.tsx";
import { beginWorldDraft, useWorldDraft } from "./world-draft.ts";
import { WorldSetupForm } from "./world-setup-form.tsx";
import styles from "./worlds.module.css";

/** Trains the film's own world, and shows the one it has. */
export function WorldBuilderDialog({ onClose }: { onClose: () => void }) {
  useState(beginWorldDraft);
  useEffect(() => void lookUpWorld(), []);
  const world = useProjectStore((state) => state.worldBuilder);
  const isBeingOrdered = useIsBeingOrdered();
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
      {!world || world.status === "untrained" || isBeingOrdered ? (
        <WorldSetupForm
          isExpanded={isExpanded}
          areSettingsOpen={areSettingsOpen}
          onToggleSettings={() => setSettingsOpen(!areSettingsOpen)}
          onTrain={train}
        />
      ) : isSubmitted && world.status === "training" ? (
        <TrainingSubmittedView world={world} onClose={onClose} />
      ) : (
        <TrainedWorldView world={world} />
      )}
    </Modal>
  );
}
