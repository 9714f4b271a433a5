import type { BesidesFilming } from "../../../common/direct/besides-filming.ts";
import { dollars } from "../../../common/prices.ts";
import { counted } from "../../../common/words.ts";
import styles from "./run.module.css";

/** What is paid beside the filming, where a price is agreed to. */
export function PaintedFirst({ pictures, picturesCost }: BesidesFilming) {
  if (pictures === 0) return null;
  return (
    <p className={styles.besides}>
      What the scene lacks is painted first: up to {counted(pictures, "picture")}, {dollars(picturesCost)}
    </p>
  );
}
