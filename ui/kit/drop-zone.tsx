import { type DragEvent, type ReactNode, useState } from "react";
import styles from "./drop-zone.module.css";
import { Icon, type IconName } from "./icon.tsx";

export interface Drop {
  files: File[];
  /** What the drag carries under one of its types; empty when it has none. */
  text(type: string): string;
}

export interface DropOptions {
  /** The kinds of drag that are taken: "Files", or the types that the studio's own cards carry. */
  accepts: readonly string[];
  onDrop: (drop: Drop) => void;
  effect?: "copy" | "move" | "link";
  disabled?: boolean;
}

/** Makes any element take drops: spread `zone` on it. `isOver` is true while a drag that it takes hangs above. A
 *  zone inside another one keeps its drags to itself. */
export function useDrop({ accepts, onDrop, effect = "copy", disabled = false }: DropOptions) {
  const [isOver, setOver] = useState(false);
  const takes = (event: DragEvent) =>
    !disabled && event.dataTransfer.types.some((type) => accepts.includes(type));

  const zone = {
    "data-over": isOver ? "" : undefined,
    onDragOver(event: DragEvent<HTMLElement>) {
      if (!takes(event)) return;
      event.preventDefault();
      event.stopPropagation();
      event.dataTransfer.dropEffect = effect;
      setOver(true);
    },
    onDragLeave(event: DragEvent<HTMLElement>) {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent<HTMLElement>) {
      setOver(false);
      if (!takes(event)) return;
      event.preventDefault();
      event.stopPropagation();
      const { dataTransfer } = event;
      const texts = new Map(dataTransfer.types.map((type) => [type, dataTransfer.getData(type)]));
      onDrop({ files: [...dataTransfer.files], text: (type) => texts.get(type) ?? "" });
    },
  };
  return { isOver, zone };
}

export interface DropZoneProps extends DropOptions {
  icon?: IconName;
  title: ReactNode;
  text?: ReactNode;
  /** Makes the zone a button as well, to choose instead of dropping. */
  onPress?: () => void;
}

export function DropZone({ icon = "upload", title, text, onPress, ...options }: DropZoneProps) {
  const { zone } = useDrop(options);
  const content = (
    <>
      <Icon name={icon} size={20} />
      <span>{title}</span>
      {text && <small>{text}</small>}
    </>
  );
  if (!onPress) {
    return (
      <div {...zone} className={styles.zone}>
        {content}
      </div>
    );
  }
  return (
    <button {...zone} type="button" className={styles.zone} disabled={options.disabled} onClick={onPress}>
      {content}
    </button>
  );
}
