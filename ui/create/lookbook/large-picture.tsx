import { dragBelow } from "../../kit/drag-below.ts";
import { Picture } from "../../kit/picture.tsx";
import styles from "./large-picture.module.css";

/** A picture that is dragged to what lies below it. */
export function LargePicture({ path, name }: { path: string; name: string }) {
  return (
    <figure className={styles.picture} draggable onDragStart={(event) => dragBelow(event, path)}>
      <Picture key={path} path={path} alt={name} />
      <figcaption>drag to center refs ↗</figcaption>
    </figure>
  );
}
