/*
 * Shows the sections that every film has as cards in two columns, so that a picture can be dragged
 * from one item onto another. The columns are worked out once, from what the store holds when the
 * Mirror opens, while each card follows the store by itself and so shows new pictures without
 * changing its place. A thumbnail carries its path as `picture`, and the item it is dropped on
 * passes that path to `dropImageOnLookbookItem`.
 */
import { useState } from "react";
import { startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Picture } from "../../kit/picture.tsx";
import { PictureGrid } from "../../kit/picture-grid.tsx";
import { CentrePage } from "./centre-page.tsx";
import { dropImageOnLookbookItem } from "./change-lookbook.ts";
import { type LookbookSection, lookbookFolders } from "./layout.ts";
import { itemKey, type LookbookItem, orderedLookbookItems, useLookbookItems } from "./lookbook.ts";
import styles from "./lookbook-mirror.module.css";
import { Problem } from "./problem.tsx";

/** All sections side by side over the middle of the room, to copy pictures from one item to another. */
export function LookbookMirror({ onClose }: { onClose: () => void }) {
  // They stay where they are while pictures are dragged between them.
  const [columns] = useState(inTwoColumns);
  return (
    <CentrePage
      title="Lookbook Mirror"
      hint="Drag thumbnails between sections to copy images across"
      onClose={onClose}
    >
      <div className={styles.sections}>
        {columns.map((sections) => (
          <div key={sections[0]?.id}>
            {sections.map((section) => (
              <LookbookMirrorCard key={section.id} {...section} />
            ))}
          </div>
        ))}
        <p>Drag any thumbnail to another section's card to copy it across</p>
      </div>
    </CentrePage>
  );
}

/** Each card goes where there is more room: beside a long one, half of the view would else stay empty. */
function inTwoColumns(): LookbookSection[][] {
  // Filled in the order of the layout, a tie going left. With heights 4, 1, 1, 1 the first card
  // goes left and the other three go right, because 0, 1 and 2 are each below 4.
  const columns = [0, 1].map(() => ({ height: 0, sections: [] as LookbookSection[] }));
  for (const section of lookbookFolders) {
    const [left, right] = columns;
    const column = right!.height < left!.height ? right! : left!;
    column.sections.push(section);
    column.height += roughHeight(section);
  }
  return columns.map(({ sections }) => sections);
}

/** In rows of pictures. */
function roughHeight({ id }: LookbookSection): number {
  // One row for the item's name and one for each five pictures begun: 7 pictures make 1 + 2 = 3,
  // none make 1. This runs while `useState` gets its first value, where no hook may be called,
  // hence the plain read of the store.
  const rows = orderedLookbookItems(id).map(({ images }) => 1 + Math.ceil(images.length / 5));
  // Starts at 1 for the card's own heading, so an empty section still takes up room. Items of 3
  // rows and 1 row make 5.
  return rows.reduce((sum, count) => sum + count, 1);
}

function LookbookMirrorCard({ id, label }: Pick<LookbookSection, "id" | "label">) {
  // Read through the hook, unlike in `roughHeight`, so that the card and its total follow each
  // change of the section's items.
  const items = useLookbookItems(id);
  const total = items.reduce((sum, { images }) => sum + images.length, 0);
  return (
    <section className={styles.section} aria-label={label}>
      <h3>
        {label} <small>{total} images</small>
      </h3>
      {items.length === 0 && <p>No items yet — create some in the Lookbook</p>}
      {items.map((item) => (
        <MirroredItem key={item.name} sectionId={id} {...item} />
      ))}
    </section>
  );
}

function MirroredItem({ sectionId, name, images }: { sectionId: string } & LookbookItem) {
  const { isOver, zone } = useDrop({
    accepts: ["picture"],
    refuses: ["lookbookItem", "stripPicture"],
    // Not awaited. The `Problem` below stands at this item's key, so what goes wrong with the item
    // is said on its own card.
    onDrop: ({ picture }) => void dropImageOnLookbookItem(sectionId, name, picture),
  });
  // Undefined for an item without pictures, which then gets an empty mark in front of its name.
  const [first] = images;
  return (
    <div {...zone} className={styles.item} role="group" aria-label={name}>
      <h4>
        {first ? <Picture path={first.path} alt="" loading="lazy" /> : <i />}
        <span>{name}</span>
        {isOver && <em>drop here</em>}
      </h4>
      <Problem at={itemKey(sectionId, name)} />
      {images.length === 0 ? (
        <p>drag images here</p>
      ) : (
        <PictureGrid
          label={name}
          items={images}
          keyOf={({ path }) => path}
          least={68}
          aspect={1}
          gap={4}
          draw={({ path }) => (
            <div
              className={styles.picture}
              data-tip="Drag to another section"
              draggable
              onDragStart={(event) => startDrag(event, { picture: path })}
            >
              <Picture path={path} alt="" loading="lazy" />
            </div>
          )}
        />
      )}
    </div>
  );
}
