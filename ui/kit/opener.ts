import { type MouseEvent, type ToggleEvent, useRef, useState } from "react";

/** For a button beside which something opens that any press outside closes. Spread `press` on the button; what it
 *  opens stands `at` it, and begins with the focus inside when it was opened by key. */
export function useOpener(opens: "menu" | "dialog") {
  const [open, setOpen] = useState<{ at: HTMLElement; byKey: boolean }>();
  /** The press that closes what is open must not open it again. */
  const wasOpen = useRef(false);
  const press = {
    "aria-haspopup": opens,
    "aria-expanded": open !== undefined,
    onPointerDown: () => {
      wasOpen.current = open !== undefined;
    },
    onClick: (event: MouseEvent<HTMLElement>) => {
      const byKey = event.detail === 0;
      event.stopPropagation();
      if (byKey || !wasOpen.current) setOpen({ at: event.currentTarget, byKey });
    },
  };
  return { open, press, close: () => setOpen(undefined) };
}

/** For a popover: a press outside or Escape closes it without asking. What opens and closes in it tells that to it as
 *  well, and is none of its business. */
export function closedByBrowser(onClose: () => void) {
  return {
    onToggle({ target, currentTarget, newState }: ToggleEvent<HTMLElement>) {
      if (target === currentTarget && newState === "closed" && currentTarget.isConnected) onClose();
    },
  };
}
