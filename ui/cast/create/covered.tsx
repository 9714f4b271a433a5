import { type ReactNode, useEffect, useRef, useState } from "react";
import styles from "./covered.module.css";

/** A screen of the panel, and what lies over it for a while. Below it everything stays as it was. */
export function Covered({
  by,
  onEscape,
  children,
}: {
  by: ReactNode;
  /** Left out by what the key doesn't take away. */
  onEscape?: () => void;
  children: ReactNode;
}) {
  return (
    <div className={styles.covered}>
      <div className={styles.below} inert={Boolean(by)}>
        {children}
      </div>
      {by && <Cover onEscape={onEscape}>{by}</Cover>}
    </div>
  );
}

function Cover({ onEscape, children }: { onEscape?: () => void; children: ReactNode }) {
  const cover = useRef<HTMLDivElement>(null);
  const [focusedBefore] = useState(() => document.activeElement as HTMLElement | null);
  useEffect(() => {
    cover.current?.focus({ preventScroll: true });
    return () => focusedBefore?.focus({ preventScroll: true });
  }, [focusedBefore]);
  return (
    <div
      ref={cover}
      className={styles.cover}
      tabIndex={-1}
      onKeyDown={(press) => {
        if (press.key !== "Escape" || press.defaultPrevented || !onEscape) return;
        // The panel's own dialog would close as well.
        press.preventDefault();
        onEscape();
      }}
    >
      {children}
    </div>
  );
}
