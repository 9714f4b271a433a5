import type { MenuItemData } from "../../common/chrome.ts";
import { type KeyPress, matchesAccelerator, shownAccelerator } from "../kit/accelerators.ts";
import { isModalOpen } from "../kit/layers.ts";
import type { MenuLine } from "../kit/menu.tsx";
import { keysAlone, takerOf } from "./keys-on-page.ts";
import { roleLines } from "./roles.ts";

export type ChooseItem = (item: MenuItemData) => void;

/** The desktop layer's menu as the kit draws it. Commands that can't be offered here leave no gap behind. */
export function menuLines(
  menu: readonly MenuItemData[],
  programName: string,
  choose: ChooseItem,
): (MenuLine | "separator")[] {
  const lines: (MenuLine | "separator")[] = [];
  for (const item of menu) {
    if (item.type === "separator") {
      if (lines.length > 0 && lines.at(-1) !== "separator") lines.push("separator");
      continue;
    }
    const role = item.role && roleLines[item.role];
    if (item.role && !role) continue;
    const accelerator = item.accelerator ?? role?.accelerator;
    lines.push({
      label: item.label ?? role?.label(programName) ?? "",
      keys: accelerator && shownAccelerator(accelerator),
      disabled: isOff(item),
      checked: item.type === "checkbox" ? (item.checked ?? false) : undefined,
      lines: item.submenu && menuLines(item.submenu, programName, choose),
      onChoose: () => choose(item),
    });
  }
  if (lines.at(-1) === "separator") lines.pop();
  return lines;
}

function isOff(item: MenuItemData): boolean {
  const keys = keysAlone(item);
  return (
    item.enabled === false ||
    (item.restsUnderDialogs === true && isModalOpen()) ||
    (keys !== undefined && !takerOf(keys))
  );
}

/** The first line of the menu that a key press stands for. */
export function itemForPress(menu: readonly MenuItemData[], press: KeyPress): MenuItemData | undefined {
  for (const item of menu) {
    const found = item.submenu && itemForPress(item.submenu, press);
    if (found) return found;
    const role = item.role && roleLines[item.role];
    if (item.enabled === false || role?.isEditing || (item.role && !role)) continue;
    const accelerator = item.accelerator ?? role?.accelerator;
    if (accelerator && matchesAccelerator(accelerator, press)) return item;
  }
  return undefined;
}
