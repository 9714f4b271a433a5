import type { ReactNode } from "react";
import { Icon } from "../../kit/icon.tsx";
import styles from "./notice.module.css";

export function Notice({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <div className={styles.notice}>
      <Icon name="warning" size={14} />
      <p>
        {title && <b>{title} </b>}
        {children}
      </p>
    </div>
  );
}
