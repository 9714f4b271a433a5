import type { ComponentProps, CSSProperties, ReactNode } from "react";
import styles from "./field.module.css";
import { Field, type FieldWords } from "./field.tsx";

export interface SliderProps
  extends FieldWords,
    Omit<ComponentProps<"input">, "value" | "onChange" | "min" | "max"> {
  value: number;
  min?: number;
  max?: number;
  onChange: (value: number) => void;
  /** How the value reads beside the label. */
  shown?: ReactNode;
  /** Words under the slider's two ends. */
  ends?: [ReactNode, ReactNode];
  /** For what is only adjusted now and then: no colour, a smaller knob. */
  quiet?: boolean;
}

export function Slider({
  label,
  hint,
  error,
  value,
  min = 0,
  max = 100,
  onChange,
  shown,
  ends,
  quiet,
  ...rest
}: SliderProps) {
  const filled = max > min ? (Math.min(Math.max(value, min), max) - min) / (max - min) : 0;
  return (
    <Field label={label} value={shown} hint={hint} error={error}>
      {(ties) => (
        <>
          <input
            {...ties}
            {...rest}
            type="range"
            className={styles.slider}
            min={min}
            max={max}
            value={value}
            data-quiet={quiet ? "" : undefined}
            style={{ "--filled": filled } as CSSProperties}
            onChange={(event) => onChange(event.target.valueAsNumber)}
          />
          {ends && (
            <span className={styles.ends}>
              <span>{ends[0]}</span>
              <span>{ends[1]}</span>
            </span>
          )}
        </>
      )}
    </Field>
  );
}
