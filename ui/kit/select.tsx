import type { ComponentProps } from "react";
import styles from "./field.module.css";
import { Field, type FieldWords } from "./field.tsx";

export interface SelectProps<Value extends string>
  extends Pick<FieldWords, "label">,
    Omit<ComponentProps<"select">, "value" | "onChange" | "children"> {
  options: readonly { value: Value; label: string; disabled?: boolean }[];
  value: Value;
  onChange: (value: Value) => void;
}

export function Select<Value extends string>({ label, options, onChange, ...rest }: SelectProps<Value>) {
  return (
    <Field label={label}>
      {(ties) => (
        <select
          {...ties}
          {...rest}
          className={`${styles.box} ${styles.select}`}
          onChange={(event) => onChange(event.target.value as Value)}
        >
          {options.map((option) => (
            <option key={option.value} value={option.value} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </Field>
  );
}
