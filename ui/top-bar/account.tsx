/*
 * Shows the badge as a button that the browser itself ties to the popover, by popoverTarget and
 * the shared id. React only follows along: the toggle event sets isOpen, and the menu is mounted
 * just while it is open, so a half-edited profile is gone at the next opening.
 */
import { useId, useRef, useState } from "react";
import { useAccountStore } from "../stores/account.ts";
import styles from "./account.module.css";
import { AccountMenu } from "./account-menu.tsx";
import { UserBadge } from "./user-badge.tsx";

/** Who is signed in, and the menu that opens from their badge. */
export function Account() {
  // Needed to close from within: hidePopover fires the toggle event, which then unmounts the menu.
  const menu = useRef<HTMLDivElement>(null);
  const menuId = useId();
  const [isOpen, setOpen] = useState(false);
  const name = useAccountStore((state) => state.userName);
  return (
    <div className={styles.account}>
      <button
        type="button"
        className={styles.opener}
        aria-label="Account menu"
        aria-haspopup="dialog"
        data-tip={name}
        popoverTarget={menuId}
      >
        <UserBadge />
      </button>
      <div
        ref={menu}
        id={menuId}
        popover="auto"
        role="dialog"
        aria-label="Account"
        className={styles.menu}
        onBeforeToggle={(event) => setOpen(event.newState === "open")}
      >
        {isOpen && <AccountMenu onClose={() => menu.current?.hidePopover()} />}
      </div>
    </div>
  );
}
