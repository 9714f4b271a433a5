import { useEffect, useState } from "react";

let open = () => {};

/** Opens the World Builder in the Create tab. Its card in the lookbook is still switched off, so only tests do. */
export function openWorldBuilder(): void {
  open();
}

/** For the tab, which shows the dialog while it is open. */
export function useWorldBuilder(): { isOpen: boolean; close: () => void } {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    open = () => setOpen(true);
    return () => {
      open = () => {};
    };
  }, []);
  return { isOpen, close: () => setOpen(false) };
}
