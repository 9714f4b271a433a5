import type { MenuItemData } from "../../common/chrome.ts";
import { ariaShortcut, pressOf } from "../kit/accelerators.ts";

/** Lines of the menu that stand for their keys. Who takes them says so by `aria-keyshortcuts`. */

export function keysAlone({ id, role, submenu, accelerator }: MenuItemData): string | undefined {
  return id || role || submenu ? undefined : accelerator;
}

export function takerOf(accelerator: string): HTMLElement | undefined {
  const keys = ariaShortcut(accelerator);
  const takers = document.querySelectorAll<HTMLElement>(`[aria-keyshortcuts~="${keys}"]`);
  return [...takers].find((taker) => !taker.closest("[hidden], [inert], [aria-hidden=true]"));
}

export function pressOnPage(accelerator: string): void {
  const taker = takerOf(accelerator);
  taker?.focus();
  taker?.dispatchEvent(
    new KeyboardEvent("keydown", { ...pressOf(accelerator), bubbles: true, cancelable: true }),
  );
}
