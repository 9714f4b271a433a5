import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from "react";
import styles from "./resize-handle.module.css";

/** The side of the window at which the panel stands: it grows when the pointer moves away from that side. */
export type PanelSide = "left" | "right" | "bottom";
export type SizeRange = readonly [least: number, most: number];

export interface ResizeHandleProps {
  label: string;
  side: PanelSide;
  /** The stored size; it may lie outside of the range when another mode stored it. */
  size: number;
  range: SizeRange;
  onResize: (size: number) => void;
}

/** Stands between a panel and what lies beside it. */
export function ResizeHandle({ label, side, size, range, onResize }: ResizeHandleProps) {
  const [isDragging, setDragging] = useState(false);
  const letGo = useRef<() => void>(undefined);
  useEffect(() => () => letGo.current?.(), []);

  function onMouseDown(press: MouseEvent): void {
    press.preventDefault();
    letGo.current?.();
    const follow = (move: globalThis.MouseEvent) =>
      onResize(sizeAfterMove(side, size, range, move.clientX - press.clientX, move.clientY - press.clientY));
    letGo.current = () => {
      document.removeEventListener("mousemove", follow);
      document.removeEventListener("mouseup", letGo.current!);
      setDragging(false);
    };
    document.addEventListener("mousemove", follow);
    document.addEventListener("mouseup", letGo.current);
    setDragging(true);
  }

  function onKeyDown(event: KeyboardEvent): void {
    const [x, y] =
      { ArrowLeft: [-16, 0], ArrowRight: [16, 0], ArrowUp: [0, -16], ArrowDown: [0, 16] }[event.key] ?? [];
    if (x === undefined || y === undefined) return;
    event.preventDefault();
    onResize(sizeAfterMove(side, sizeWithin(range, size), range, x, y));
  }

  return (
    <div
      role="separator"
      aria-label={label}
      aria-orientation={side === "bottom" ? "horizontal" : "vertical"}
      aria-valuenow={sizeWithin(range, size)}
      aria-valuemin={range[0]}
      aria-valuemax={range[1]}
      tabIndex={0}
      className={styles.handle}
      data-dragging={isDragging ? "" : undefined}
      onMouseDown={onMouseDown}
      onKeyDown={onKeyDown}
    />
  );
}

/** The size at which a panel shows. */
export function sizeWithin([least, most]: SizeRange, size: number): number {
  return Math.min(Math.max(size, least), most);
}

export function sizeAfterMove(side: PanelSide, size: number, range: SizeRange, x: number, y: number): number {
  const growth = side === "left" ? x : side === "right" ? -x : -y;
  return sizeWithin(range, size + growth);
}
