import styles from "./look.module.css";

/** The studio's own frame, shot in a look of the catalog; fills the width that it is given. */
export function LookSwatch({ look }: { look: string }) {
  return <span className={styles.swatch} data-look={look} />;
}
