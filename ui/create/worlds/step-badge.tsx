import styles from "./worlds.module.css";

export function StepBadge({ n }: { n: number }) {
  return <span className={styles.badge}>{n}</span>;
}
