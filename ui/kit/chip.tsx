import type { ComponentProps, CSSProperties, ReactNode } from "react";
import styles from "./chip.module.css";
import { Signs } from "./signs.tsx";

export interface ChipProps extends Omit<ComponentProps<"button">, "color"> {
  selected?: boolean;
  children: ReactNode;
}

/** A small choice or suggestion. */
export function Chip({ selected, children, ...rest }: ChipProps) {
  return (
    <button type="button" aria-pressed={selected} {...rest} className={styles.chip}>
      <Signs>{children}</Signs>
    </button>
  );
}

/** The same shape for a word that can't be pressed: a state, a kind, a count. It may have any colour. */
export function Badge({ colour, children }: { colour?: string; children: ReactNode }) {
  return (
    <span className={styles.chip} data-tone={colour && ""} style={{ "--chip": colour } as CSSProperties}>
      <Signs>{children}</Signs>
    </span>
  );
}
