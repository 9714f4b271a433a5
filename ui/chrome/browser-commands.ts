import { isMac, type KeyPress } from "../kit/accelerators.ts";

/** Tabs, bookmarks, downloads, the browser's settings and the like have no place in the studio's window. */
export function isBrowserCommand({ key, ...held }: KeyPress, onMac = isMac): boolean {
  // The browser's help, a reload past all saving, and a question about a text cursor.
  if (/^F[157]$/.test(key)) return true;
  const command = onMac ? held.metaKey : held.ctrlKey;
  if (!command || held.altKey) return false;
  // On a Mac H is for hiding the program, and the browser's history is under Y.
  if ((onMac ? /^[,y]$/i : /^h$/i).test(key)) return true;
  return /^[dgjnopstuw]$/i.test(key) || (held.shiftKey && /^(c|delete)$/i.test(key));
}
