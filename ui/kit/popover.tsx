import { type ReactNode, useLayoutEffect, useRef } from "react";
import { Button, IconButton } from "./button.tsx";
import type { IconName } from "./icon.tsx";
import { closedByBrowser, useOpener } from "./opener.ts";
import styles from "./popover.module.css";

export interface PopoverProps {
  /** What assistive tools call it. */
  label: string;
  /** The element it belongs to. */
  at: HTMLElement;
  /** After Escape or a press outside. What had the focus before has it again. */
  onClose: () => void;
  children: ReactNode;
}

/** A few fields or words beside what they are about, while the screen goes on. The first field has the focus. Render
 *  it while it is open. */
export function Popover({ label, at, onClose, children }: PopoverProps) {
  const panel = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = panel.current!;
    element.showPopover({ source: at });
    (element.querySelector<HTMLElement>("input, textarea, select") ?? element).focus();
    return () => element.hidePopover();
  }, [at]);
  return (
    <div
      ref={panel}
      popover="auto"
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      className={styles.popover}
      {...closedByBrowser(onClose)}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        // A dialog below stays open.
        event.preventDefault();
        event.stopPropagation();
        onClose();
      }}
      onClick={(event) => event.stopPropagation()}
    >
      {children}
    </div>
  );
}

export interface PopoverButtonProps {
  label: string;
  /** What it opens; call `close` when the matter is settled. */
  content: (close: () => void) => ReactNode;
  icon?: IconName;
  size?: "small" | "medium";
  /** Words on the button; without them it is an icon. */
  children?: ReactNode;
}

export function PopoverButton({ label, content, icon = "info", size, children }: PopoverButtonProps) {
  const { open, press, close } = useOpener("dialog");
  return (
    <>
      {children ? (
        <Button {...press} icon={icon} size={size} opens>
          {children}
        </Button>
      ) : (
        <IconButton {...press} icon={icon} size={size} label={label} />
      )}
      {open && (
        <Popover label={label} at={open.at} onClose={close}>
          {content(close)}
        </Popover>
      )}
    </>
  );
}
