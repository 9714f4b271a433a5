import { isMac } from "./accelerators.ts";

type Keys = Pick<MouseEvent, "ctrlKey" | "metaKey">;

/** On a Mac the left button together with Control opens the menu of what lies there, and does nothing else. */
export function isRightClickOfMac({ ctrlKey }: Keys, onMac = isMac): boolean {
  return onMac && ctrlKey;
}

/** Whether what is pressed on joins what is chosen already. */
export function addsToChoice({ ctrlKey, metaKey }: Keys, onMac = isMac): boolean {
  return metaKey || (ctrlKey && !onMac);
}
