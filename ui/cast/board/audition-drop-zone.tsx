import { Icon } from "../../kit/icon.tsx";
import styles from "./center.module.css";

/** The middle while nothing is open there. */
export function AuditionDropZone({ isDragOver }: { isDragOver: boolean }) {
  return (
    <div className={styles.dropScreen} data-awaits={isDragOver ? "" : undefined}>
      <Icon name="film" size={isDragOver ? 56 : 44} />
      <b>{isDragOver ? "Drop to Load Scene" : "Audition Screen"}</b>
      <p>{isDragOver ? "Release to open this scene for casting" : "Drag a scene here to start casting"}</p>
      {!isDragOver && <small>or double-click a role to view their details</small>}
    </div>
  );
}
