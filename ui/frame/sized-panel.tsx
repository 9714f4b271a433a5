import { type ReactNode, useSyncExternalStore } from "react";
import { type PanelSide, ResizeHandle, type SizeRange, sizeWithin } from "../kit/resize-handle.tsx";
import { FailureBoundary } from "./failure-boundary.tsx";
import { defaultSizes, type SizeName, useLayoutSizes } from "./layout-sizes.ts";
import styles from "./rooms.module.css";

export interface SizedPanelProps {
  label: string;
  /** Where it stands; its handle is on the other side. */
  side: PanelSide;
  size: SizeName;
  range: SizeRange;
  children: ReactNode;
}

const topBar = 56;
const halfOfRoom = () => Math.round((window.innerHeight - topBar) / 2);

function onResize(tell: () => void): () => void {
  window.addEventListener("resize", tell);
  return () => window.removeEventListener("resize", tell);
}

/** A panel at the edge of a room, and the handle by which it is made wider or higher. */
export function SizedPanel({ label, side, size: name, range, children }: SizedPanelProps) {
  const stored = useLayoutSizes((sizes) => sizes[name]);
  const half = useSyncExternalStore(onResize, halfOfRoom);
  // Nobody has chosen it yet: the pictures above keep their place in a low window.
  const isAsBegun = side === "bottom" && stored === defaultSizes[name];
  const size = isAsBegun ? Math.min(stored, half) : stored;
  const shown = sizeWithin(range, size);
  const handle = (
    <ResizeHandle
      label={`Size of ${label}`}
      side={side}
      size={size}
      range={range}
      onResize={(size) => useLayoutSizes.setState({ [name]: size })}
    />
  );
  return (
    <>
      {side !== "left" && handle}
      <section
        aria-label={label}
        className={styles.panel}
        style={side === "bottom" ? { height: shown } : { width: shown }}
      >
        <FailureBoundary>{children}</FailureBoundary>
      </section>
      {side === "left" && handle}
    </>
  );
}
