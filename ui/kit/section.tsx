import { type ComponentProps, type ReactNode, useState } from "react";
import { Icon, type IconName } from "./icon.tsx";
import styles from "./section.module.css";
import { Signs } from "./signs.tsx";

export interface SectionProps {
  title: string;
  /** Small words before the title: "STEP 2". */
  lead?: ReactNode;
  icon?: IconName;
  /** What was chosen inside, in words or as a small picture: shown while it is folded. */
  chosen?: ReactNode;
  /** The same where it needs more room: below the head, while it is folded. */
  chosenBelow?: ReactNode;
  /** A number that always stands in the head: how many there are, or how many of how many. */
  count?: ReactNode;
  isComplete?: boolean;
  /** Buttons in the head that don't fold it. */
  tools?: ReactNode;
  /** The `zone` of a `useDrop`, to take drops on the head. */
  zone?: ComponentProps<"div">;
  /** Whether it is open, for sections of which one at a time is. Without it each folds by itself. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  startsOpen?: boolean;
  /** "caps" for the parts of a long list of choices. */
  look?: "plain" | "caps";
  children: ReactNode;
}

/** A part of a panel that folds, and says in its head what was chosen in it. */
export function Section({
  title,
  lead,
  icon,
  chosen,
  chosenBelow,
  count,
  isComplete = false,
  tools,
  zone,
  isOpen,
  onToggle,
  startsOpen = false,
  look = "plain",
  children,
}: SectionProps) {
  const [isOpenByItself, setOpen] = useState(startsOpen);
  const open = isOpen ?? isOpenByItself;
  return (
    <section className={styles.section} aria-label={title} data-look={look}>
      <div {...zone} className={styles.head}>
        <h3>
          <button
            type="button"
            className={styles.fold}
            aria-expanded={open}
            onClick={() => {
              setOpen(!open);
              onToggle?.(!open);
            }}
          >
            {look === "caps" && <Icon name={open ? "chevron-down" : "chevron-right"} size={12} />}
            {icon && <Icon name={icon} />}
            {lead && <small>{lead}</small>}
            <span className={styles.title}>
              <Signs>{title}</Signs>
            </span>
            <span className={styles.chosen}>
              <Signs>{!open && chosen}</Signs>
            </span>
            {count !== undefined && <span className={styles.count}>{count}</span>}
          </button>
        </h3>
        {tools}
        {isComplete && (
          <span className={styles.done} role="img" aria-label="Complete">
            <Icon name="check" size={14} />
          </span>
        )}
        {look === "plain" && <Icon name={open ? "chevron-up" : "chevron-down"} size={14} />}
      </div>
      {open ? <div className={styles.body}>{children}</div> : chosenBelow}
    </section>
  );
}
