import { Chip } from "../../kit/chip.tsx";
import { Icon } from "../../kit/icon.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { createLookbookItem } from "./change-lookbook.ts";
import { ItemCard } from "./item-card.tsx";
import type { LookbookSection } from "./layout.ts";
import { type LookbookElement, useLookbookItems } from "./lookbook.ts";
import { NameBox } from "./name-box.tsx";
import { Problem } from "./problem.tsx";
import styles from "./section-items.module.css";
import { useSuggestedNames } from "./suggestions.ts";

/** A section that a new item is being named for, and what one of its items is called there. */
export interface NewItem {
  sectionId: string;
  label: string;
}

export interface SectionItemsProps {
  section: LookbookSection;
  /** The name of the item that is opened in the middle, if it is one of these. */
  opened: string | undefined;
  newItem: NewItem | null;
  onNewItem: (newItem: NewItem | null) => void;
  onExpandElement: (element: LookbookElement | null) => void;
}

/** What an unfolded section shows. */
export function SectionItems({ section, opened, newItem, onNewItem, onExpandElement }: SectionItemsProps) {
  const { id, label } = section;
  const items = useLookbookItems(id);
  const shown = useRestLater(items, 8);
  const suggested = useSuggestedNames(id, items);
  const isNaming = newItem?.sectionId === id;
  const singular = singularOf(isNaming ? newItem.label : label);
  return (
    <div className={styles.items}>
      {isNaming ? (
        <NameBox
          title={`Name your ${singular.toLowerCase()}`}
          placeholder={`${singular} name…`}
          onCreate={(name) => createLookbookItem(id, name)}
          onClose={() => onNewItem(null)}
        />
      ) : (
        <button type="button" className={styles.create} onClick={() => onNewItem({ sectionId: id, label })}>
          <Icon name="plus" size={12} />
          <span>Create {singular}</span>
        </button>
      )}
      <Problem at={id} />
      {items.length > 0 && (
        <ul>
          {shown.map((item) => (
            <ItemCard
              key={item.name}
              section={section}
              item={item}
              isOpened={item.name === opened}
              onExpandElement={onExpandElement}
            />
          ))}
        </ul>
      )}
      {suggested.length > 0 && (
        <div className={styles.suggested}>
          <small>From your script</small>
          {suggested.map((name) => (
            <Chip key={name} onClick={() => void createLookbookItem(id, name)}>
              <Icon name="plus" size={10} /> {name}
            </Chip>
          ))}
        </div>
      )}
    </div>
  );
}

/** "Locations" are made of a "Location"; a "Color" and a "Glass" stay. */
function singularOf(label: string): string {
  return label.replace(/(?<=[^s])s$/i, "");
}
