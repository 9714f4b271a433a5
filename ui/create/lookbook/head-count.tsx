import styles from "./head-count.module.css";

/** How much there is, at the end of an entry's head. Buttons that show on pointing stand before it. */
export function HeadCount({ count }: { count: number }) {
  return count > 0 && <span className={styles.count}>{count}</span>;
}
