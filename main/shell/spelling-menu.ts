import type { ContextMenuRequest, MenuItem } from "../../desktop/desktop.ts";

const mostSuggestions = 6;

export function showContextMenu(request: ContextMenuRequest): void {
  const menu = contextMenuFor(request);
  if (menu.length > 0) request.show(menu);
}

/** Spelling suggestions first, then what can be done with the text under the pointer. */
export function contextMenuFor(request: ContextMenuRequest): MenuItem[] {
  const { misspelledWord, suggestions, isEditable, selectionText } = request;
  const menu: MenuItem[] = [];
  const separator: MenuItem = { type: "separator" };
  const command = (label: string, role: "cut" | "copy" | "paste" | "selectAll"): MenuItem => ({
    label,
    click: () => request.run(role),
  });

  if (misspelledWord) {
    for (const suggestion of suggestions.slice(0, mostSuggestions)) {
      menu.push({ label: suggestion, click: () => request.replaceMisspelling(suggestion) });
    }
    if (suggestions.length === 0) menu.push({ label: "No suggestions", enabled: false });
    menu.push(separator);
    menu.push({ label: `Add "${misspelledWord}" to dictionary`, click: () => request.addToDictionary() });
    menu.push(separator);
  }
  if (isEditable) {
    if (selectionText) menu.push(command("Cut", "cut"), command("Copy", "copy"));
    menu.push(command("Paste", "paste"));
    if (selectionText) menu.push(command("Select All", "selectAll"));
  } else if (selectionText) {
    menu.push(command("Copy", "copy"));
  }
  return menu;
}
