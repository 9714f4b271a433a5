import type { MouseEvent, ReactNode } from "react";
import { IconButton } from "./button.tsx";
import type { LayerName } from "./layers.ts";
import styles from "./lightbox.module.css";
import { Modal } from "./modal.tsx";
import { useOwnPress } from "./own-press.ts";

export interface LightboxProps {
  label: string;
  /** The picture or film, fitted into the window. */
  children: ReactNode;
  /** Where in its row it stands: shows the arrows and the counter. */
  index?: number;
  count?: number;
  onNavigate?: (index: number) => void;
  onClose: () => void;
  /** Enter, unless a button has the focus. */
  onEnter?: () => void;
  /** Buttons below the picture. */
  actions?: ReactNode;
  /** Buttons beside the close button. */
  tools?: ReactNode;
  layer?: LayerName;
  /** While `dragBelow` drags a picture, the lightbox is out of its way. */
  stepsAside?: boolean;
}

/** One picture over the whole window. Escape and a click beside the picture close it; the arrow keys go through
 *  its row. */
export function Lightbox({
  label,
  children,
  index = 0,
  count = 1,
  onNavigate,
  onClose,
  onEnter,
  actions,
  tools,
  layer = "lightbox",
  stepsAside,
}: LightboxProps) {
  const toPrevious = onNavigate && index > 0 ? () => onNavigate(index - 1) : undefined;
  const toNext = onNavigate && index < count - 1 ? () => onNavigate(index + 1) : undefined;

  const beside = useOwnPress(onClose);

  function onKey(event: KeyboardEvent): void {
    const onButton = event.target instanceof HTMLButtonElement;
    const act = { ArrowLeft: toPrevious, ArrowRight: toNext, Enter: onButton ? undefined : onEnter }[
      event.key
    ];
    if (!act) return;
    event.preventDefault();
    act();
  }

  return (
    <Modal label={label} place="fill" layer={layer} stepsAside={stepsAside} onClose={onClose} onKey={onKey}>
      <div className={styles.stage} {...beside}>
        <div className={styles.content}>{children}</div>
        <div className={styles.top}>
          {count > 1 && (
            <span>
              {index + 1} / {count}
            </span>
          )}
          {tools}
          <IconButton icon="close" label="Close (Esc)" onClick={onClose} />
        </div>
        {toPrevious && (
          <div className={styles.previous} onMouseDown={leaveFocus}>
            <IconButton icon="chevron-left" label="Previous (←)" onClick={toPrevious} />
          </div>
        )}
        {toNext && (
          <div className={styles.next} onMouseDown={leaveFocus}>
            <IconButton icon="chevron-right" label="Next (→)" onClick={toNext} />
          </div>
        )}
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </Modal>
  );
}

/** Who goes through the row with the pointer still chooses with Enter. */
const leaveFocus = (press: MouseEvent) => press.preventDefault();
