import { type DragEvent, type ReactNode, useState } from "react";
import { carries, type Dragged, type DraggedKind, draggedThings } from "./drag.ts";
import styles from "./drop-zone.module.css";
import { Icon } from "./icon.tsx";

/** What a drop brings: files from outside the studio, and the things that its own drags carry. */
export type Drop = Partial<Dragged> & { files: File[] };

export interface DropOptions {
  /** The kinds of drag that are taken. */
  accepts: readonly (DraggedKind | "files")[];
  /** A drag that carries one of these as well is left to what lies around the zone. */
  refuses?: readonly DraggedKind[];
  onDrop: (drop: Drop, event: DragEvent<HTMLElement>) => void;
  /** What the pointer promises. "any" follows the drag: what leaves its place there is moved, all else is copied. */
  effect?: "copy" | "move" | "link" | "any";
  disabled?: boolean;
}

/** Makes any element take drops: spread `zone` on it. `isOver` is true while a drag that it takes hangs above. A
 *  zone inside another one keeps its drags to itself. */
export function useDrop({ accepts, refuses = [], onDrop, effect = "copy", disabled = false }: DropOptions) {
  const [isOver, setOver] = useState(false);
  const takes = ({ dataTransfer }: DragEvent) =>
    !disabled &&
    allows(dataTransfer, effect) &&
    !refuses.some((kind) => carries(dataTransfer, kind)) &&
    accepts.some((kind) =>
      kind === "files" ? dataTransfer.types.includes("Files") : carries(dataTransfer, kind),
    );

  function welcome(event: DragEvent<HTMLElement>): void {
    if (!takes(event)) return;
    event.preventDefault();
    event.stopPropagation();
    if (effect !== "any") event.dataTransfer.dropEffect = effect;
    setOver(true);
  }

  const zone = {
    "data-over": isOver ? "" : undefined,
    // Whatever lies in the zone is entered anew: without this, letting go at that moment would drop nothing.
    onDragEnter: welcome,
    onDragOver: welcome,
    onDragLeave(event: DragEvent<HTMLElement>) {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent<HTMLElement>) {
      setOver(false);
      if (!takes(event)) return;
      event.preventDefault();
      event.stopPropagation();
      const { dataTransfer } = event;
      onDrop({ ...draggedThings(dataTransfer), files: [...dataTransfer.files] }, event);
    },
  };
  return { isOver, zone };
}

/** The browser gives no drop to who promises what the drag doesn't allow. */
function allows({ effectAllowed }: DataTransfer, effect: string): boolean {
  return (
    effect === "any" ||
    ["all", "uninitialized"].includes(effectAllowed) ||
    effectAllowed.toLowerCase().includes(effect)
  );
}

export interface DropZoneProps extends DropOptions {
  title: ReactNode;
  text?: ReactNode;
  /** Makes the zone a button as well, to choose instead of dropping. */
  onPress?: () => void;
  /** All in one line, where what was dropped stands below. */
  slim?: boolean;
}

export function DropZone({ title, text, onPress, slim, ...options }: DropZoneProps) {
  const { zone: takesDrops } = useDrop(options);
  const zone = { ...takesDrops, className: styles.zone, "data-slim": slim || undefined };
  const content = (
    <>
      <Icon name="upload" size={slim ? 16 : 20} />
      <span>{title}</span>
      {text && <small>{text}</small>}
    </>
  );
  if (!onPress) {
    return <div {...zone}>{content}</div>;
  }
  return (
    <button {...zone} type="button" disabled={options.disabled} onClick={onPress}>
      {content}
    </button>
  );
}
