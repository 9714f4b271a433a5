import type { CSSProperties } from "react";
import type { ListedPicture } from "../../../bridge/contracts/create.ts";
import { IconButton } from "../../kit/button.tsx";
import { useOwnPress } from "../../kit/own-press.ts";
import styles from "./centre-viewer.module.css";
import { LargePicture } from "./large-picture.tsx";
import { type LookbookElement, useItemImages } from "./lookbook.ts";

export interface ViewedPictures {
  paths: readonly string[];
  index: number;
}

export interface CentreViewerProps {
  /** The opened item, whose pictures they are. */
  element: LookbookElement;
  /** Null while it is closed. */
  viewed: ViewedPictures | null;
  onView: (viewed: ViewedPictures | null) => void;
}

const size = { "--widest": "min(768px, 100%)", "--highest": "85vh" } as CSSProperties;

/** A picture of an opened item, as large as the middle of the room. */
export function CentreViewer({ element, viewed, onView }: CentreViewerProps) {
  const images = useItemImages(element);
  const close = () => onView(null);
  const beside = useOwnPress(close);
  const { paths, index } = withoutDeleted(viewed, images);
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

/** Its card stands beside the viewer, and a picture may be deleted there: then the next one is shown. */
function withoutDeleted(viewed: ViewedPictures | null, images: readonly ListedPicture[]): ViewedPictures {
  const { paths, index } = viewed ?? { paths: [], index: 0 };
  const isThere = (path: string) => images.some((image) => image.path === path);
  const left = paths.filter(isThere);
  return { paths: left, index: Math.min(paths.slice(0, index).filter(isThere).length, left.length - 1) };
}
