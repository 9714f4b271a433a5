import styles from "./panel.module.css";
import { EmptyState } from "./panel.tsx";

/** Holds the place of a room or panel that is still to be built. */
export function ComingRoom({ name, line }: { name: string; line: string }) {
  return (
    <div className={styles.coming}>
      <EmptyState title={name} text={line} />
    </div>
  );
}
