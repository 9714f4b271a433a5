import { Modal, ModalHeader } from "../../kit/modal.tsx";

export interface FaceSwapModalProps {
  /** The take that gets another face. It stays as it is, and a new take has the effect. */
  takeId: string;
  onClose: () => void;
  /** Also called after the dialog was closed: a swap takes minutes. */
  onFxTakeAdded: (takeId: string) => void;
}

/** Replaces a face in a take. */
export function FaceSwapModal({ onClose }: FaceSwapModalProps) {
  return (
    <Modal label="Effects" onClose={onClose}>
      <ModalHeader title="⚡ Effects" subtitle="Face Swap" onClose={onClose} />
    </Modal>
  );
}
