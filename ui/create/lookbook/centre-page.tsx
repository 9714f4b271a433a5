import type { ReactNode } from "react";
import { Button } from "../../kit/button.tsx";
import styles from "./centre-page.module.css";

export interface CentrePageProps {
  /** Small capitals above the title. */
  label?: string;
  title: string;
  hint: string;
  onClose: () => void;
  /** Its pictures are dragged to what it covers. */
  stepsAside?: boolean;
  children: ReactNode;
}

/** A part of the lookbook that covers the middle of the room. */
export function CentrePage({ label, title, hint, onClose, stepsAside = false, children }: CentrePageProps) {
  return (
    <section className={styles.page} aria-label={title} data-steps-aside={stepsAside ? "" : undefined}>
      <header>
        <div>
          {label && <small>{label}</small>}
          <h2 data-tip={title}>{title}</h2>
        </div>
        <p>{hint}</p>
        <Button size="small" onClick={onClose}>
          Close
        </Button>
      </header>
      {children}
    </section>
  );
}
