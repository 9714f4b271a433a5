import type { CSSProperties } from "react";
import styles from "./spinner.module.css";

/** `label` is for assistive tools, where no text beside the spinner says what is going on. */
export function Spinner({ size = 16, label }: { size?: number; label?: string }) {
  return (
    <span
      className={styles.spinner}
      data-spinner=""
      style={{ "--size": `${size}px` } as CSSProperties}
      {...(label ? { role: "status", "aria-label": label } : { "aria-hidden": true })}
    />
  );
}
