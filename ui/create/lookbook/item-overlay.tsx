/*
 * Draws one lookbook item over the middle of the room: a grid of its pictures, which can be
 * dragged on or opened large, inside a drop zone that hands dropped pictures to the item. The
 * pictures are read from the lookbook store, so a change there is drawn here without being passed
 * along. Only two things are kept locally, whether the first read is under way and how many drops
 * are being worked on. Together they choose between a spinner and a plus sign.
 */
import { useEffect, useState } from "react";
import { dragBelow } from "../../kit/drag-below.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Picture } from "../../kit/picture.tsx";
import { PictureGrid } from "../../kit/picture-grid.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { CentrePage } from "./centre-page.tsx";
import { dropImageOnLookbookItem } from "./change-lookbook.ts";
import styles from "./item-overlay.module.css";
import { itemKey, type LookbookElement, loadLookbookItemImages, useItemImages } from "./lookbook.ts";
import { Problem } from "./problem.tsx";

export interface LookbookItemOverlayProps {
  element: LookbookElement;
  onClose: () => void;
  /** Shows one of the item's pictures large. */
  onImageLightbox: (paths: readonly string[], index: number) => void;
}

/** An item opened over the workbench. */
export function LookbookItemOverlay({
  element: { sectionId, label, name },
  onClose,
  onImageLightbox,
}: LookbookItemOverlayProps) {
  const images = useItemImages({ sectionId, name });
  const [isLoading, setLoading] = useState(true);
  // A number and not a flag, since drops can overlap: after two quick ones it is 2, the first to
  // finish makes it 1, and the spinner stays until the second is done too.
  const [adding, setAdding] = useState(0);
  useEffect(() => {
    // A read that fails ends the waiting as well: the loader turns it into no answer, which leaves
    // the item as it was.
    void loadLookbookItemImages(sectionId, name).then(() => setLoading(false));
  }, [sectionId, name]);

  const { zone } = useDrop({
    accepts: ["picture"],
    onDrop: async ({ picture }) => {
      // Counted from the current value and not from the one this callback was made with, which may
      // be outdated once the copy has been awaited.
      setAdding((count) => count + 1);
      await dropImageOnLookbookItem(sectionId, name, picture);
      setAdding((count) => count - 1);
    },
  });
  const isWaiting = isLoading || adding > 0;
  // In the order of the tiles, so that a tile's index is also the lightbox's. The grid gets one
  // `null` more: three pictures make four cells, the last with the spinner or the plus.
  const paths = images.map(({ path }) => path);
  return (
    <CentrePage
      label={label}
      title={name}
      hint="Drag images here from the left panel · drag these to center refs"
      onClose={onClose}
      stepsAside
    >
      <div {...zone} className={styles.body}>
        <Problem at={itemKey(sectionId, name)} />
        {paths.length > 0 ? (
          <PictureGrid
            label={name}
            items={[...paths, null]}
            keyOf={(path) => path ?? "more"}
            least={220}
            gap={10}
            draw={(path, index) =>
              path ? (
                <button
                  type="button"
                  className={styles.tile}
                  aria-label={`${name} ${index + 1}`}
                  draggable
                  onDragStart={(event) => dragBelow(event, path)}
                  onClick={() => onImageLightbox(paths, index)}
                >
                  <Picture path={path} alt="" loading="lazy" />
                  <span>drag to center refs ↗</span>
                </button>
              ) : (
                <div className={styles.more}>{isWaiting ? <Spinner size={20} /> : <Icon name="plus" />}</div>
              )
            }
          />
        ) : isWaiting ? (
          <div className={styles.nothing}>
            <Spinner size={24} label="Loading" />
          </div>
        ) : (
          <div className={`${styles.nothing} ${styles.more}`}>
            <Icon name="plus" size={24} />
            Drag images here from the left panel
          </div>
        )}
      </div>
    </CentrePage>
  );
}
