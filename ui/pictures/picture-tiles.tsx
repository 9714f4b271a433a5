import { Icon } from "../kit/icon.tsx";
import { Picture } from "../kit/picture.tsx";
import { PictureGrid } from "../kit/picture-grid.tsx";
import { Spinner } from "../kit/spinner.tsx";
import styles from "./choose-image.module.css";

/** How a click on a picture of the chooser is taken. */
export interface Picking {
  /** Several can be selected. */
  isMulti: boolean;
  selected: ReadonlySet<string>;
  /** `isRange` with the Shift key. */
  onPick: (path: string, grid: readonly string[], isRange: boolean) => void;
}

export function PictureTiles({
  label,
  paths,
  isSquare = false,
  least = 160,
  picking: { isMulti, selected, onPick },
}: {
  label: string;
  paths: readonly string[];
  isSquare?: boolean;
  /** Pixels of width, so that four stand in a row of the chooser. */
  least?: number;
  picking: Picking;
}) {
  return (
    <PictureGrid
      label={label}
      items={paths}
      keyOf={String}
      {...(isSquare ? { least: 130, aspect: 1 } : { least })}
      draw={(path, index) => (
        <PickerThumb
          path={path}
          name={`${label} ${index + 1}`}
          isSelected={isMulti ? selected.has(path) : undefined}
          onPick={(isRange) => onPick(path, paths, isRange)}
        />
      )}
    />
  );
}

function PickerThumb({
  path,
  name,
  isSelected,
  onPick,
}: {
  path: string;
  name: string;
  isSelected?: boolean;
  onPick: (isRange: boolean) => void;
}) {
  return (
    <button
      type="button"
      className={styles.thumb}
      aria-label={name}
      aria-pressed={isSelected}
      onClick={(event) => onPick(event.shiftKey)}
    >
      <Picture path={path} alt="" loading="lazy" />
      {isSelected && <Icon name="check" size={12} />}
    </button>
  );
}

/** Stands where pictures will be. */
export function PickerSpinner() {
  return (
    <div className={styles.waiting}>
      <Spinner size={24} label="Loading" />
    </div>
  );
}
