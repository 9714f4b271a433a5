import { type ReactNode, useId } from "react";
import chip from "./chip.module.css";
import styles from "./choices.module.css";
import { Signs } from "./signs.tsx";
import tile from "./tile.module.css";
import { TileContent } from "./tile.tsx";

export interface Choice<Id extends string> {
  id: Id;
  label: ReactNode;
  /** A second line on tiles and frames; quieter words after the label on a bar. */
  text?: ReactNode;
  /** Fills a tile's upper part. */
  picture?: ReactNode;
  /** Width and height of the film frame that `look="frames"` draws, in any measure. */
  frame?: readonly [width: number, height: number];
  /** A row for itself. */
  wide?: boolean;
  tip?: string;
  disabled?: boolean;
}

export interface ChoicesProps<Id extends string> {
  /** What is chosen here, for assistive tools. */
  label: string;
  choices: readonly Choice<Id>[];
  /** Nothing is lit when it names none of them. */
  chosen: Id | string | undefined;
  onChoose: (id: Id) => void;
  /** "bar" for a few short words, "chips" for many, "tiles" for what needs a line or a picture, "frames" for the
   *  shapes a film can have. */
  look?: "bar" | "chips" | "tiles" | "frames";
  /** As many as there are on a bar and for frames; as many as fit for tiles. */
  columns?: number;
  disabled?: boolean;
}

/** One out of several: a radio group with one stop for the Tab key, in which the arrow keys choose. */
export function Choices<Id extends string>({
  label,
  choices,
  chosen,
  onChoose,
  look = "bar",
  columns,
  disabled,
}: ChoicesProps<Id>) {
  const name = useId();
  const count = columns ?? (look === "bar" || look === "frames" ? choices.length : undefined);
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className={styles.choices}
      data-look={look}
      style={count ? { gridTemplateColumns: `repeat(${count}, ${widths[look]})` } : undefined}
    >
      {choices.map((choice) => (
        <label
          key={choice.id}
          className={`${styles.choice} ${dresses[look]}`}
          data-wide={choice.wide ? "" : undefined}
          data-tip={choice.tip}
        >
          <input
            type="radio"
            name={name}
            checked={choice.id === chosen}
            disabled={disabled || choice.disabled}
            onChange={() => onChoose(choice.id)}
          />
          {look === "tiles" ? (
            <TileContent title={choice.label} text={choice.text} picture={choice.picture} />
          ) : (
            <>
              {choice.frame && <Frame size={choice.frame} />}
              <span className={styles.label}>
                <Signs>{choice.label}</Signs>
              </span>
              {choice.text && (
                <small>
                  <Signs>{choice.text}</Signs>
                </small>
              )}
            </>
          )}
        </label>
      ))}
    </div>
  );
}

/** A long word on a bar or below a frame takes the room that short ones leave. */
const widths = {
  bar: "minmax(0, auto)",
  chips: "minmax(0, 1fr)",
  tiles: "minmax(0, 1fr)",
  frames: "min-content",
};

const dresses = { bar: styles.segment, chips: chip.chip, tiles: tile.tile, frames: styles.frame };

/** All shapes are drawn as large as they fit into the same box. */
function Frame({ size: [width, height] }: { size: readonly [number, number] }) {
  const scale = Math.min(30 / width, 24 / height);
  return (
    <span className={styles.box}>
      <i style={{ width: Math.round(width * scale), height: Math.round(height * scale) }} />
    </span>
  );
}
