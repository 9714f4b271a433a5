import type { ComponentProps, CSSProperties, ReactNode } from "react";
import { IconButton } from "./button.tsx";
import { type DropOptions, useDrop } from "./drop-zone.tsx";
import { Icon } from "./icon.tsx";
import styles from "./image-slot.module.css";
import { Picture } from "./picture.tsx";
import { Spinner } from "./spinner.tsx";

export interface ImageSlotProps extends Omit<ComponentProps<"div">, "onDrop" | "children"> {
  /** What the slot is for, for assistive tools. */
  label: string;
  /** Where the picture lies. */
  picture?: string | null;
  /** Words while a picture is on its way; the one that was there stays below them. */
  waiting?: ReactNode;
  /** Why there is no new picture. */
  error?: ReactNode;
  /** Words in the empty slot. */
  empty?: ReactNode;
  /** Width to height. */
  aspect?: number;
  /** The edge of a filled slot, where its kind has a colour. */
  colour?: string;
  /** A press on the picture, or on the empty slot. */
  onPress?: () => void;
  tip?: string;
  /** Shows a cross on pointing. */
  onRemove?: () => void;
  accepts?: DropOptions["accepts"];
  onDrop?: DropOptions["onDrop"];
}

/** A place for one picture: empty, waiting, filled or failed. What else belongs to it (its name, its buttons) stands
 *  around it. Every other attribute of an element can be given as well, to drag the picture out. */
export function ImageSlot({
  label,
  picture,
  waiting,
  error,
  empty,
  aspect = 16 / 9,
  colour,
  onPress,
  tip,
  onRemove,
  accepts = [],
  onDrop,
  ...rest
}: ImageSlotProps) {
  const { zone } = useDrop({ accepts, onDrop: onDrop ?? (() => {}), disabled: !onDrop });
  const content = picture ? (
    <Picture path={picture} alt={label} loading="lazy" />
  ) : (
    !waiting &&
    !error && (
      <span className={styles.empty}>
        <Icon name="plus" />
        {empty}
      </span>
    )
  );
  return (
    <div
      {...rest}
      {...zone}
      className={styles.slot}
      data-filled={picture ? "" : undefined}
      style={{ ...rest.style, aspectRatio: aspect, "--edge": colour } as CSSProperties}
      aria-busy={waiting ? true : undefined}
    >
      {onPress ? (
        <button type="button" className={styles.press} aria-label={label} data-tip={tip} onClick={onPress}>
          {content}
        </button>
      ) : (
        <span className={styles.press}>{content}</span>
      )}
      {waiting ? (
        <span className={styles.state} role="status">
          <Spinner size={20} />
          {waiting}
        </span>
      ) : (
        error && (
          <span className={styles.state} data-tone="error" role="alert">
            <Icon name="warning" />
            <span className={styles.reason}>{error}</span>
          </span>
        )
      )}
      {onRemove && (
        <span className={styles.remove}>
          <IconButton icon="close" size="small" label="Remove" onClick={onRemove} />
        </span>
      )}
    </div>
  );
}
