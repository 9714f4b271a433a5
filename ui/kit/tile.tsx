import type { ComponentProps, ReactNode } from "react";
import { Signs } from "./signs.tsx";
import styles from "./tile.module.css";

export interface TileProps extends Omit<ComponentProps<"button">, "title"> {
  title: ReactNode;
  text?: ReactNode;
  /** Fills the tile's upper part. */
  picture?: ReactNode;
  selected?: boolean;
}

/** A choice that needs a line of explanation or a picture. */
export function Tile({ title, text, picture, selected, ...rest }: TileProps) {
  return (
    <button type="button" aria-pressed={selected} {...rest} className={styles.tile}>
      <TileContent title={title} text={text} picture={picture} />
    </button>
  );
}

export function TileContent({ title, text, picture }: Pick<TileProps, "title" | "text" | "picture">) {
  return (
    <>
      {picture && <span className={styles.picture}>{picture}</span>}
      <span className={styles.title}>
        <Signs>{title}</Signs>
      </span>
      {text && (
        <span className={styles.text}>
          <Signs>{text}</Signs>
        </span>
      )}
    </>
  );
}
