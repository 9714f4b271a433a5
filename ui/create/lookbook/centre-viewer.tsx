import type { CSSProperties } from "react";
import { IconButton } from "../../kit/button.tsx";
import { useOwnPress } from "../../kit/own-press.ts";
import styles from "./centre-viewer.module.css";
import { LargePicture } from "./large-picture.tsx";

export interface ViewedPictures {
  paths: readonly string[];
  index: number;
}

export interface CentreViewerProps extends ViewedPictures {
  onNavigate: (viewed: ViewedPictures) => void;
  onClose: () => void;
}

const size = { "--widest": "min(768px, 100%)", "--highest": "85vh" } as CSSProperties;

/** A picture of an opened item, as large as the middle of the room. */
export function CentreViewer({ paths, index, onNavigate, onClose }: CentreViewerProps) {
  const beside = useOwnPress(onClose);
  const path = paths[index];
  if (!path) return null;
  return (
    <section
      className={styles.viewer}
      style={size}
      aria-label={`Picture ${index + 1}`}
      data-steps-aside=""
      {...beside}
    >
      <LargePicture path={path} name={`Picture ${index + 1}`} />
      <IconButton className={styles.close} icon="close" label="Close" onClick={onClose} />
      {index > 0 && (
        <IconButton
          className={styles.previous}
          icon="chevron-left"
          label="Previous"
          onClick={() => onNavigate({ paths, index: index - 1 })}
        />
      )}
      {index < paths.length - 1 && (
        <IconButton
          className={styles.next}
          icon="chevron-right"
          label="Next"
          onClick={() => onNavigate({ paths, index: index + 1 })}
        />
      )}
    </section>
  );
}
