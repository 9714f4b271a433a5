import type { ComponentProps, ReactNode } from "react";
import styles from "./field.module.css";

export interface CheckboxProps extends Omit<ComponentProps<"input">, "checked" | "onChange"> {
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Some of what it stands for is ticked. */
  partly?: boolean;
  children?: ReactNode;
}

export function Checkbox({ checked, onChange, partly = false, children, ...rest }: CheckboxProps) {
  return (
    <label className={styles.tick}>
      <input
        {...rest}
        ref={(input) => {
          if (input) input.indeterminate = partly;
        }}
        type="checkbox"
        checked={checked}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children && <span>{children}</span>}
    </label>
  );
}

/** For what takes effect at once. */
export function Toggle(props: Omit<CheckboxProps, "partly">) {
  return <Checkbox {...props} role="switch" />;
}
