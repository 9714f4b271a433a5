import { memo, useState } from "react";
import { startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Menu } from "../../kit/menu.tsx";
import { Picture } from "../../kit/picture.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { deleteFromLookbookItem } from "./change-lookbook.ts";
import styles from "./image-strip.module.css";
import { type LookbookItem, moveItemImage } from "./lookbook.ts";

export interface ImageStripProps {
  sectionId: string;
  item: LookbookItem;
  /** The picture that is shown large. */
  viewed: string | undefined;
  onView: (index: number) => void;
  onAdd: () => void;
}

/** The pictures of an item in one row, in an order that lasts as long as the room is shown. */
export function ImageStrip({ sectionId, item: { name, images }, viewed, onView, onAdd }: ImageStripProps) {
  const [menu, setMenu] = useState<PhotoMenu | null>(null);
  const shown = useRestLater(images, 8);
  const addTip = images.length > 0 ? "Add more photos" : "Add photos";
  return (
    <div className={styles.strip}>
      {shown.map(({ path }, index) => (
        <StripPicture
          key={path}
          {...{ sectionId, path, index }}
          itemName={name}
          isViewed={path === viewed}
          onView={onView}
          onMenu={setMenu}
        />
      ))}
      <button type="button" className={styles.add} aria-label={addTip} data-tip={addTip} onClick={onAdd}>
        <Icon name="plus" size={12} />
      </button>
      {menu && (
        <Menu
          label="Photo"
          at={menu}
          onClose={() => setMenu(null)}
          lines={[
            {
              label: "Delete photo",
              tone: "danger",
              onChoose: () => void deleteFromLookbookItem(sectionId, name, menu.path),
            },
            { label: "Cancel" },
          ]}
        />
      )}
    </div>
  );
}

interface PhotoMenu {
  x: number;
  y: number;
  path: string;
}

interface StripPictureProps {
  sectionId: string;
  itemName: string;
  path: string;
  index: number;
  isViewed: boolean;
  onView: (index: number) => void;
  onMenu: (menu: PhotoMenu) => void;
}

const StripPicture = memo(
  ({ sectionId, itemName, path, index, isViewed, onView, onMenu }: StripPictureProps) => {
    const [isHeld, setHeld] = useState(false);
    const { zone } = useDrop({
      accepts: ["stripPicture"],
      effect: "move",
      onDrop({ stripPicture: dropped }) {
        if (dropped?.sectionId !== sectionId || dropped.itemName !== itemName) return;
        moveItemImage(sectionId, itemName, dropped.index, index);
      },
    });
    return (
      <button
        {...zone}
        type="button"
        className={styles.picture}
        aria-label={`Picture ${index + 1} of ${itemName}`}
        aria-current={isViewed || undefined}
        data-tip="Click to enlarge · drag to reorder · right-click to delete"
        data-held={isHeld ? "" : undefined}
        draggable
        onDragStart={(event) => {
          event.stopPropagation();
          const stripPicture = { sectionId, itemName, index };
          startDrag(event, { picture: path, stripPicture }, { effect: "copyMove" });
          setHeld(true);
        }}
        onDragEnd={() => setHeld(false)}
        onClick={() => onView(index)}
        onContextMenu={(event) => {
          event.preventDefault();
          onMenu({ x: event.clientX, y: event.clientY, path });
        }}
      >
        <Picture path={path} alt="" loading="lazy" />
      </button>
    );
  },
);
