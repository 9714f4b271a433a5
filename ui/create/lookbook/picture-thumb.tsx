import type { ComponentProps } from "react";
import { startDrag } from "../../kit/drag.ts";
import { Picture } from "../../kit/picture.tsx";
import styles from "./picture-thumb.module.css";

/** A small picture that can be dragged to wherever the studio takes pictures. */
export function PictureThumb({
  path,
  name,
  tip,
  ...rest
}: { path: string; name: string; tip: string } & ComponentProps<"button">) {
  return (
    <button
      type="button"
      className={styles.thumb}
      aria-label={name}
      data-tip={tip}
      draggable
      onDragStart={(event) => startDrag(event, { picture: path })}
      {...rest}
    >
      <Picture path={path} alt="" loading="lazy" />
    </button>
  );
}
