import { counted } from "../../common/words.ts";
import { IconButton } from "../kit/button.tsx";
import { Checkbox } from "../kit/checkbox.tsx";
import { MediaRow } from "../media/media-row.tsx";
import { useProductionStore } from "../stores/production.ts";
import type { CleanUpCategory } from "./categories.ts";
import styles from "./clean-up.module.css";
import type { CleanUpItem } from "./item.ts";

export interface CleanupSceneGroupProps {
  sceneNumber: number;
  items: CleanUpItem[];
  holds: CleanUpCategory["holds"];
  selected: ReadonlySet<string>;
  isDeleting: boolean;
  onSelect: (ids: string[], isSelected: boolean) => void;
  onDelete: (item: CleanUpItem) => void;
}

export function CleanupSceneGroup({
  sceneNumber,
  items,
  holds,
  selected,
  isDeleting,
  onSelect,
  onDelete,
}: CleanupSceneGroupProps) {
  const scene = useProductionStore((state) => state.scenes.find(({ number }) => number === sceneNumber));
  const count = items.filter(({ id }) => selected.has(id)).length;
  return (
    <section className={styles.scene}>
      <header>
        <Checkbox
          aria-label={`All of ${nameOf(sceneNumber)}`}
          checked={count === items.length}
          partly={count > 0 && count < items.length}
          onChange={(isSelected) =>
            onSelect(
              items.map(({ id }) => id),
              isSelected,
            )
          }
        />
        <b>{nameOf(sceneNumber)}</b>
        <span className={styles.heading}>{scene?.heading}</span>
        <small>{counted(items.length, "item")}</small>
      </header>
      {items.map((item) => (
        <MediaRow
          key={item.id}
          size="medium"
          lead={
            <Checkbox
              aria-label={item.label}
              checked={selected.has(item.id)}
              onChange={(isSelected) => onSelect([item.id], isSelected)}
            />
          }
          title={item.label}
          lines={[item.remark]}
          {...(holds === "videos" ? { video: item.path } : { picture: item.path })}
          tools={
            <IconButton icon="trash" label="Delete" disabled={isDeleting} onClick={() => onDelete(item)} />
          }
        />
      ))}
    </section>
  );
}

/** Below the first scene lies what was not shot from the script. */
function nameOf(sceneNumber: number): string {
  if (sceneNumber > 0) return `Scene ${sceneNumber}`;
  return sceneNumber === -1 ? "Imported takes" : "Pickup shots";
}
