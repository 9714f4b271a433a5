import type { CSSProperties } from "react";
import { IconButton } from "../../kit/button.tsx";
import { useOwnPress } from "../../kit/own-press.ts";
import styles from "./centre-viewer.module.css";
import { LargePicture } from "./large-picture.tsx";

export interface ViewedPictures {
  paths: readonly string[];
  index: number;
}

export interface CentreViewerProps {
  /** Null while it is closed. */
  viewed: ViewedPictures | null;
  onView: (viewed: ViewedPictures | null) => void;
}

const size = { "--widest": "min(768px, 100%)", "--highest": "85vh" } as CSSProperties;

/** A picture of an opened item, as large as the middle of the room. */
export function CentreViewer({ viewed, onView }: CentreViewerProps) {
  const close = () => onView(null);
  const beside = useOwnPress(close);
  const path = viewed?.paths[viewed.index];
  if (!path) return null;
  const { paths, index } = viewed;
  return (
    <section
      className={styles.viewer}
      style={size}
      aria-label={`Picture ${index + 1}`}
      data-steps-aside=""
      {...beside}
    >
      <LargePicture path={path} name={`Picture ${index + 1}`} />
      <IconButton className={styles.close} icon="close" label="Close" onClick={close} />
      {index > 0 && (
        <IconButton
          className={styles.previous}
          icon="chevron-left"
          label="Previous"
          onClick={() => onView({ paths, index: index - 1 })}
        />
      )}
      {index < paths.length - 1 && (
        <IconButton
          className={styles.next}
          icon="chevron-right"
          label="Next"
          onClick={() => onView({ paths, index: index + 1 })}
        />
      )}
    </section>
  );
}
