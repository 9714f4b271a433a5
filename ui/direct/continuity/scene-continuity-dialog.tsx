import { Modal, ModalHeader } from "../../kit/modal.tsx";

export interface SceneContinuityDialogProps {
  sceneNumber: number;
  sceneHeading: string;
  onClose: () => void;
}

/** How a scene's place and people look in all of its takes. */
export function SceneContinuityDialog({ sceneHeading, onClose }: SceneContinuityDialogProps) {
  return (
    <Modal label="Scene Continuity" place="right" onClose={onClose}>
      <ModalHeader title="Scene Continuity" subtitle={sceneHeading} onClose={onClose} />
    </Modal>
  );
}
