import { Button } from "../kit/button.tsx";
import { Lightbox } from "../kit/lightbox.tsx";
import { Picture } from "../kit/picture.tsx";

export interface FrameLightboxProps {
  paths: readonly string[];
  /** The one that is shown. */
  index: number;
  onNavigate: (index: number) => void;
  /** The caller takes the lightbox away, here and on closing. */
  onChoose: (path: string) => void;
  onClose: () => void;
  chooseLabel?: string;
}

/** A picture of a row, large, to choose it or another one. */
export function FrameLightbox({
  paths,
  index,
  onNavigate,
  onChoose,
  onClose,
  chooseLabel = "Choose this frame",
}: FrameLightboxProps) {
  const path = paths[index];
  if (!path) {
    return (
      <Lightbox label="Nothing to show" onClose={onClose}>
        {null}
      </Lightbox>
    );
  }
  const choose = () => onChoose(path);
  return (
    <Lightbox
      label={`Picture ${index + 1}`}
      index={index}
      count={paths.length}
      onNavigate={onNavigate}
      onClose={onClose}
      onEnter={choose}
      actions={
        <Button tone="gold" onClick={choose}>
          {chooseLabel}
        </Button>
      }
    >
      <Picture path={path} alt={`Picture ${index + 1}`} />
    </Lightbox>
  );
}
