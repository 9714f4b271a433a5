import { useRef } from "react";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";

export interface ChoosePhotosDialogProps {
  /** All that were chosen, in one go. */
  onChoose: (paths: readonly string[]) => void;
  onClose: () => void;
}

/** Lets the user choose pictures to add to the lookbook. */
export function ChoosePhotosDialog({ onChoose, onClose }: ChoosePhotosDialogProps) {
  const chosen = useRef<string[]>([]);
  return (
    <ChooseImageDialog
      multiSelect
      onSelect={(path) => chosen.current.push(path)}
      onClose={() => {
        onClose();
        if (chosen.current.length > 0) onChoose(chosen.current);
      }}
    />
  );
}
