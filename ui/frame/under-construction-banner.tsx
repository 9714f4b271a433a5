import styles from "./rooms.module.css";

export function UnderConstructionBanner({ note }: { note: string }) {
  return (
    <div className={styles.construction}>
      <b>🚧 Under Construction</b>
      <span>{note}</span>
    </div>
  );
}
