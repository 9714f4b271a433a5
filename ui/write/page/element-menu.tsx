import { useState } from "react";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementLabels } from "../../../common/screenplay/element-types.ts";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import styles from "./script-editor.module.css";

export const elementTypeMenuItems: { type: ElementType; description: string }[] = [
  { type: "general", description: "Freeform text" },
  { type: "scene-heading", description: "INT./EXT. LOCATION - TIME" },
  { type: "action", description: "Description, what happens" },
  { type: "character", description: "Character name (ALL CAPS)" },
  { type: "dialogue", description: "What character says" },
  { type: "parenthetical", description: "Delivery note within dialogue" },
  { type: "transition", description: "CUT TO:, DISSOLVE TO:, etc." },
  { type: "shot", description: "Camera direction" },
];

/** Asks what an empty line is to be. It has the focus while it is open, so the letters that choose a row stay out of
 *  the script. */
export function ElementTypeMenu({
  at,
  onSelect,
  onClose,
}: {
  /** Below the line it asks about. */
  at?: { x: number; y: number };
  onSelect: (type: ElementType) => void;
  onClose: () => void;
}) {
  const [highlighted, highlight] = useState(0);

  function onKey(event: KeyboardEvent): void {
    const next = rowAfterKey(event.key, highlighted);
    // A held Enter, which opened the menu, must not choose from it.
    if (event.key === "Enter" && !event.repeat) onSelect(elementTypeMenuItems[highlighted]!.type);
    else if (next !== undefined) highlight(next);
    if (event.key === "Enter" || event.key.startsWith("Arrow")) event.preventDefault();
  }

  return (
    <Modal label="Select Element Type" width={400} at={at} veil="none" onClose={onClose} onKey={onKey}>
      <ModalHeader title="Select Element Type" />
      <ModalBody>
        <div role="listbox" aria-label="Element types" className={styles.rows}>
          {elementTypeMenuItems.map(({ type, description }, row) => (
            <button
              key={type}
              type="button"
              role="option"
              aria-selected={row === highlighted}
              tabIndex={-1}
              className={styles.row}
              onPointerMove={() => highlight(row)}
              onClick={() => onSelect(type)}
            >
              <b>{elementLabels[type]}</b>
              <span>{description}</span>
              {row === highlighted && <kbd>↵</kbd>}
            </button>
          ))}
        </div>
      </ModalBody>
      <ModalFooter>
        <small className={styles.hint}>
          ↑↓ to navigate • Type first letter • Enter to select • Esc to cancel
        </small>
      </ModalFooter>
    </Modal>
  );
}

export function rowAfterKey(key: string, row: number): number | undefined {
  const count = elementTypeMenuItems.length;
  if (key === "ArrowDown") return (row + 1) % count;
  if (key === "ArrowUp") return (row + count - 1) % count;
  if (key.length !== 1) return undefined;
  const found = elementTypeMenuItems.findIndex(({ type }) =>
    elementLabels[type].toLowerCase().startsWith(key.toLowerCase()),
  );
  return found < 0 ? undefined : found;
}
