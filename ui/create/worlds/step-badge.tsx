import styles from "./worlds.module.css";

export function StepBadge({ n, active }: { n: number; active: boolean }) {
  return (
    <span className={styles.badge} data-active={active ? "" : undefined}>
      {n}
    </span>
  );
}
