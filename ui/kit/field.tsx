import { type ReactNode, useId } from "react";
import styles from "./field.module.css";
import { Signs } from "./signs.tsx";

/** What every field may say about itself. */
export interface FieldWords {
  /** Without a visible label, give `aria-label`. */
  label?: ReactNode;
  hint?: ReactNode;
  /** Takes the place of the hint. */
  error?: ReactNode;
}

/** Puts label, hint and error around a control and ties them together for assistive tools. */
export function Field({
  label,
  value,
  hint,
  error,
  children,
}: FieldWords & {
  /** Shown at the label's right. */
  value?: ReactNode;
  children: (ties: { id: string; "aria-describedby"?: string; "aria-invalid"?: true }) => ReactNode;
}) {
  const id = useId();
  const remark = error ?? hint;
  return (
    <div className={styles.field}>
      {label && (
        <label className={styles.label} htmlFor={id}>
          <span>
            <Signs>{label}</Signs>
          </span>
          {value !== undefined && <span className={styles.value}>{value}</span>}
        </label>
      )}
      {children({
        id,
        "aria-describedby": remark ? `${id}-remark` : undefined,
        "aria-invalid": error ? true : undefined,
      })}
      {remark && (
        <span
          id={`${id}-remark`}
          className={error ? styles.error : styles.hint}
          role={error ? "alert" : undefined}
        >
          <Signs>{remark}</Signs>
        </span>
      )}
    </div>
  );
}
