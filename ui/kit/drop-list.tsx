import { type CSSProperties, type DragEvent, type ReactNode, useRef, useState } from "react";
import styles from "./drop-list.module.css";
import { type Drop, type DropOptions, useDrop } from "./drop-zone.tsx";

export interface DropListProps {
  /** The kinds of drag that can land between the cards. */
  accepts: DropOptions["accepts"];
  /** `at` counts the cards before the place, the dragged one included when it is one of them. */
  onLand: (drop: Drop, at: number) => void;
  effect?: DropOptions["effect"];
  /** The cards stand beside each other, in one row or several. */
  across?: boolean;
  disabled?: boolean;
  className?: string;
  /** The cards, each one element. Those that can be dragged call `startDrag`. */
  children: ReactNode;
}

/** Cards in an order that is changed by dragging: a line shows where the dragged one will land. */
export function DropList({
  accepts,
  onLand,
  effect = "move",
  across = false,
  disabled,
  className = "",
  children,
}: DropListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [line, setLine] = useState<CSSProperties>();
  function follow(event: DragEvent<HTMLElement>): void {
    zone.onDragOver(event);
    if (event.defaultPrevented) setLine(landing(event).line);
  }
  const landing = (event: DragEvent) => placeAt(list.current!, across, event.clientX, event.clientY);
  const { isOver, zone } = useDrop({
    accepts,
    effect,
    disabled,
    onDrop: (drop, event) => onLand(drop, landing(event).at),
  });
  return (
    <div
      {...zone}
      ref={list}
      className={`${styles.list} ${className}`}
      onDragEnter={follow}
      onDragOver={follow}
    >
      {children}
      {isOver && line && <i className={styles.line} data-across={across ? "" : undefined} style={line} />}
    </div>
  );
}

function placeAt(list: HTMLElement, across: boolean, x: number, y: number) {
  const cards = [...list.children].filter((child) => !child.classList.contains(styles.line!));
  const boxes = cards.map((card) => card.getBoundingClientRect());
  const isBefore = (box: DOMRect) => {
    if (!across) return box.top + box.height / 2 < y;
    return box.bottom < y || (box.top <= y && box.left + box.width / 2 < x);
  };
  const at = boxes.filter(isBefore).length;
  // At the end of a row it stands behind the last card there, not before the first of the next row.
  const isRowEnd = across && at > 0 && (!boxes[at] || boxes[at].top > y);
  const beside = boxes[isRowEnd || !boxes[at] ? at - 1 : at];
  if (!beside) return { at, line: undefined };
  const isBehind = isRowEnd || !boxes[at];
  const frame = list.getBoundingClientRect();
  const left = beside.left - frame.left + list.scrollLeft;
  const top = beside.top - frame.top + list.scrollTop;
  const half = gapOf(list, across) / 2;
  const line = across
    ? { left: isBehind ? left + beside.width + half : left - half, top, height: beside.height }
    : { top: isBehind ? top + beside.height + half : top - half, left, width: beside.width };
  return { at, line };
}

function gapOf(list: HTMLElement, across: boolean): number {
  const { columnGap, rowGap } = getComputedStyle(list);
  return Number.parseFloat(across ? columnGap : rowGap) || 0;
}
