import { useLayoutEffect, useRef } from "react";
import { elementLabels } from "../../../common/screenplay/element-types.ts";
import { chooseRow, elementTypeMenuItems, highlightRow } from "./asked-line.ts";
import { usePageStatus } from "./page-status.ts";
import styles from "./script-editor.module.css";

/** Shows below an empty line what it can be. The page has the focus, and hears the keys. */
export function ElementTypeMenu() {
  const highlighted = usePageStatus((state) => state.elementRow);
  return highlighted === null ? null : <Rows highlighted={highlighted} />;
}

function Rows({ highlighted }: { highlighted: number }) {
  const panel = useRef<HTMLDivElement>(null);
  const { view } = usePageStatus.getState();
  useLayoutEffect(() => {
    const element = panel.current!;
    const line = view!.coordsAtPos(view!.state.selection.head);
    element.showPopover();
    element.style.left = `min(${line.left}px, 100% - ${element.offsetWidth + 24}px)`;
    const isRoomBelow = line.bottom + 8 + element.offsetHeight < innerHeight;
    element.style.top = `${isRoomBelow ? line.bottom + 8 : line.top - 8 - element.offsetHeight}px`;
  }, [view]);
  return (
    <div
      ref={panel}
      popover="manual"
      role="listbox"
      aria-label="Select Element Type"
      className={styles.elementMenu}
      onMouseDown={(event) => event.preventDefault()}
    >
      <h2>Select Element Type</h2>
      {elementTypeMenuItems.map(({ type, description }, row) => (
        <button
          key={type}
          type="button"
          role="option"
          aria-selected={row === highlighted}
          tabIndex={-1}
          className={styles.row}
          onPointerMove={() => highlightRow(view!, row)}
          onClick={() => chooseRow(view!, row)}
        >
          <b>{elementLabels[type]}</b>
          <span>{description}</span>
          {row === highlighted && <kbd>↵</kbd>}
        </button>
      ))}
      <small className={styles.hint}>
        ↑↓ to navigate • Type first letter • Enter to select • Esc to cancel
      </small>
    </div>
  );
}
