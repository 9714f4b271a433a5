import { type ReactNode, useContext, useEffect, useEffectEvent, useRef, useState } from "react";
import { OwnDialog } from "../../kit/keys.ts";
import { isModalOpen } from "../../kit/layers.ts";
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

  const dialog = useContext(OwnDialog);
  const hear = useEffectEvent((press: KeyboardEvent) => {
    const isCovered = cover.current!.querySelector("[data-closes]") !== null;
    if (press.key !== "Escape" || !onEscape || isCovered || isModalOpen(dialog?.current)) return;
    // The room, or the panel's own dialog, would close something as well.
    press.preventDefault();
    onEscape();
  });
  useEffect(() => {
    const listener = (press: KeyboardEvent) => hear(press);
    document.addEventListener("keydown", listener, { capture: true });
    return () => document.removeEventListener("keydown", listener, { capture: true });
  }, []);
  return (
    <div ref={cover} className={styles.cover} tabIndex={-1} data-closes={onEscape && ""}>
      {children}
    </div>
  );
}
