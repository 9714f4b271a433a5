import type { SceneRecord } from "../../common/production.ts";
import { shownHeading } from "../../common/screenplay/headings.ts";
import { sceneName } from "../../common/screenplay/scene-numbers.ts";
import { counted } from "../../common/words.ts";
import { IconButton } from "../kit/button.tsx";
import { Checkbox } from "../kit/checkbox.tsx";
import { MediaRow } from "../media/media-row.tsx";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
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
  const scenes = useProductionStore((state) => state.scenes);
  const heading = scenes.find(({ number }) => number === sceneNumber)?.heading;
  const remembered = useTakesStore((state) => state.getTakesForScene(sceneNumber)[0]?.metadata.sceneHeading);
  const name = nameOf(scenes, sceneNumber, remembered);
  const count = items.filter(({ id }) => selected.has(id)).length;
  return (
    <section className={styles.scene}>
      <header>
        <Checkbox
          aria-label={`All of ${name}`}
          checked={count === items.length}
          partly={count > 0 && count < items.length}
          onChange={(isSelected) =>
            onSelect(
              items.map(({ id }) => id),
              isSelected,
            )
          }
        />
        <b>{name}</b>
        <span className={styles.heading}>{shownHeading(heading)}</span>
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
function nameOf(scenes: SceneRecord[], sceneNumber: number, remembered?: string): string {
  if (sceneNumber > 0) return sceneName(scenes, sceneNumber, remembered);
  return sceneNumber === -1 ? "Imported takes" : "Pickup shots";
}
